import { fileURLToPath } from 'node:url'
import './ignore-log-errors.js'

/**
 * Runs a command in the project's folder. A failure ends in its message, not in a stack trace.
 * @param {() => Promise<unknown>} work
 */
export async function runCommand(work) {
  process.chdir(fileURLToPath(new URL('..', import.meta.url)))
  try {
    await work()
  } catch (error) {
    console.error(error instanceof Error ? error.message : error)
    process.exit(1)
  }
}
