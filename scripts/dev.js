/** `npm run dev`: Vite serves the app with hot reload, and hands the back end's addresses to the server's code. */
import { runCommand } from './command.js'
import { ensureInstalled } from './install.js'

await runCommand(async () => {
  await ensureInstalled()
  const { serveInDevelopment } = await import('./dev-server.js')
  await serveInDevelopment()
})
