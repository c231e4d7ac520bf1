/** What the app's page may load and run. Its origin holds the sign-in key, so it runs no script but our own. */
import { createHash } from 'node:crypto'
import type { ServerConfig } from '@/server/config'

const ON_ANOTHER_HOST = /^(https?:)?\/\//

const INLINE_SCRIPT = /<script>(.*?)<\/script>/gs

export function contentPolicy(config: ServerConfig, page: string): string {
  const { API_ROOT, BACKUP_API_ROOT = API_ROOT, PUBLIC_URL = '' } = config
  const hashes = Array.from(
    page.matchAll(INLINE_SCRIPT),
    ([, script = '']) => `'sha256-${createHash('sha256').update(script).digest('base64')}'`,
  )
  // Another back end names its own file service, which may be on any host.
  const backEnds = [API_ROOT, BACKUP_API_ROOT].some((root) => ON_ANOTHER_HOST.test(root)) ? '*' : `'self' ${PUBLIC_URL}`
  return [
    `default-src 'self'`,
    `script-src 'self' 'wasm-unsafe-eval' ${hashes.join(' ')}`,
    // Rich text carries its styles with it, and its pictures may lie anywhere.
    `style-src 'self' 'unsafe-inline'`,
    'img-src * data: blob:',
    'media-src * data: blob:',
    `font-src 'self' data:`,
    `connect-src ${backEnds} data: blob:`,
    `object-src 'none'`,
    `base-uri 'none'`,
    `form-action 'none'`,
    `frame-ancestors 'none'`,
  ].join('; ')
}
