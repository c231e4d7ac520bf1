/** The most memory that a server is seen to hold between requests. */
import { execFileSync } from 'node:child_process'
import type { RunningServer } from '../e2e/support/server.ts'
import { figure, printTable } from './report.ts'

const LIMIT_MB = 300

export function watchMemory({ processId }: RunningServer) {
  let most = 0
  return {
    look() {
      const kilobytes = Number(execFileSync('ps', ['-o', 'rss=', '-p', String(processId)], { encoding: 'utf8' }))
      most = Math.max(most, kilobytes / 1024)
    },
    print: (book: string) =>
      printTable(`Memory on ${book}: ${LIMIT_MB} MB`, ['Server', 'MB'], [['Most seen', figure(most, LIMIT_MB)]]),
  }
}
