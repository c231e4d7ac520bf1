/**
 * `npm start`: installs and builds what is missing, then serves from this very process. package.json runs it with
 * `exec`, so that a signal to npm reaches it and not just a shell; the fallback there is for Windows, which has none.
 */
import { ensureBuilt } from './build.js'
import { runCommand } from './command.js'
import { ensureInstalled } from './install.js'

await runCommand(async () => {
  ensureInstalled()
  await ensureBuilt()
  await import(new URL('../dist/server/main.js', import.meta.url).href)
})
