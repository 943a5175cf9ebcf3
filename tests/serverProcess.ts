import { spawn } from 'node:child_process'
import { once } from 'node:events'

/** Starts the built server, or another script, in a process of its own on any free port. */
export async function startServer(data: string, ...command: string[]) {
  const server = spawn(process.execPath, command.length ? command : ['dist/server/main.mjs'], {
    env: { ...process.env, DATA: data, PORT: '0' },
    stdio: ['ignore', 'pipe', 'inherit'],
  })
  const address = await new Promise<string>((resolve, reject) => {
    server.stdout.on('data', (text) => {
      const address = /ready: (\S+)/.exec(text)?.[1]
      if (address) resolve(address)
    })
    server.once('exit', (code) => reject(new Error(`The server has ended with ${code}.`)))
  })
  const kill = async () => void (server.kill('SIGKILL') && (await once(server, 'exit')))
  return { address, kill }
}
