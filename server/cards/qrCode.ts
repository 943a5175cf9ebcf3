import { crc32, deflateSync } from 'node:zlib'
import { encode } from 'uqr'

const MODULE = 10

function chunk(name: string, data: Buffer): Buffer {
  const body = Buffer.concat([Buffer.from(name), data])
  const length = Buffer.alloc(4)
  const check = Buffer.alloc(4)
  length.writeUInt32BE(data.length)
  check.writeUInt32BE(crc32(body))
  return Buffer.concat([length, body, check])
}

/** A QR code as the data address of a PNG picture, one bit for each point. */
export function qrCode(text: string): string {
  const { data, size } = encode(text, { ecc: 'M', border: 4 })
  const width = size * MODULE
  const lines = data.flatMap((modules) => {
    // Each line of a PNG begins with its filter type; 0 is none.
    const line = Buffer.alloc(1 + Math.ceil(width / 8))
    for (let x = 0; x < width; x++) if (!modules[Math.floor(x / MODULE)]) line[1 + (x >> 3)]! |= 128 >> (x & 7)
    return Array<Buffer>(MODULE).fill(line)
  })
  const header = Buffer.alloc(13)
  header.writeUInt32BE(width, 0)
  header.writeUInt32BE(width, 4)
  header[8] = 1
  const picture = [chunk('IHDR', header), chunk('IDAT', deflateSync(Buffer.concat(lines))), chunk('IEND', Buffer.alloc(0))]
  return `data:image/png;base64,${Buffer.concat([Buffer.from('\x89PNG\r\n\x1a\n', 'latin1'), ...picture]).toString('base64')}`
}

/** The code that opens a card in this app. */
export const cardCode = (site: string, page: string, code: string) => ({
  base64_image: qrCode(`${site}#/${page}?scene=${encodeURIComponent(`${code}&1`)}`),
})
