/**
 * `npm start`. package.json runs it with `exec`, so that a signal to npm reaches it and not just a shell; the fallback
 * there is for Windows, which has none.
 */
import { fileURLToPath } from 'node:url'
import './check-node.js'

// Loaded only after the check, as an old Node cannot even read it.
import('./keep-running.js').then(({ keepRunning }) => keepRunning(fileURLToPath(new URL('serve.js', import.meta.url))))
