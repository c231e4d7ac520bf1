/** Installs and builds what is missing, then serves from this very process. */
import { ensureBuilt } from './build.js'
import { runCommand } from './command.js'
import { ensureInstalled } from './install.js'

await runCommand(async () => {
  ensureInstalled()
  await ensureBuilt()
  await import(new URL('../dist/server/main.js', import.meta.url).href)
})
