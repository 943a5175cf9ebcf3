// `npm start`: the built app, the firm's server and the demonstration firm on one port. `npm run dev`: the same with live reload.
import { createServer as listener } from 'node:net'

const port = Number(process.env.PORT || 5173)
// Checked first: the installation, the build and the start would remove files that a running server still uses.
await new Promise((resolve) => {
  const trial = listener().once('error', ({ code }) => {
    console.error(`Port ${port} cannot be used (${code}). Morvane may be running already; PORT sets another port.`)
    process.exit(1)
  })
  trial.listen(port, 'localhost', () => trial.close(resolve))
})

await import('./install.mjs')
if (process.argv.includes('--live')) await import('./live.mjs')
else {
  await import('./build.mjs')
  await import('../dist/server/main.mjs')
}
