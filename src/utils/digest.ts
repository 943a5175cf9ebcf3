import { md5 as md5Bytes } from '@noble/hashes/legacy.js'
import { sha256 as sha256Bytes } from '@noble/hashes/sha2.js'
import { bytesToHex, utf8ToBytes } from '@noble/hashes/utils.js'

/** Digests of bytes or of a text's UTF-8 bytes, in lower-case hexadecimal. */
export const md5 = (content: string | Uint8Array) => bytesToHex(md5Bytes(typeof content === 'string' ? utf8ToBytes(content) : content))
export const sha256 = (text: string) => bytesToHex(sha256Bytes(utf8ToBytes(text)))
