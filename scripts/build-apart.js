/** Run by `serve.js` as a process of its own, which ends with that one. */
import { ensureBuilt } from './build.js'
import { runCommand } from './command.js'

process.on('disconnect', () => process.exit(1))
await runCommand(ensureBuilt)
process.exit()
