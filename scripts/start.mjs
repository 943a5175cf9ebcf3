// `npm start`: the built app, the firm's server and the demonstration firm on one port. `npm run dev`: the same with live reload.
import './install.mjs'

const { build, createServer, preview } = await import('vite')

if (process.argv.includes('--live')) {
  const server = await createServer()
  await server.listen()
} else {
  await build({ logLevel: 'warn' })
  await preview()
}
