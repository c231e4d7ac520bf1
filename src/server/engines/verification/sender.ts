/** Sends text messages: through the gateway of the settings or, without one, to a file that only the operator reads. */
import { appendFile } from 'node:fs/promises'
import { resolve } from 'node:path'
import type { ServerConfig } from '@/server/config'
import { now } from '@/server/db/clock'

const GATEWAY_TIMEOUT_MS = 10_000

export function outboxFile(dataDir: string): string {
  return resolve(dataDir, 'sms-outbox.txt')
}

export async function sendMessage({ SMS_GATEWAY_URL, DATA_DIR }: ServerConfig, phone: string, text: string) {
  if (!SMS_GATEWAY_URL) return appendFile(outboxFile(DATA_DIR), `${now()} ${phone} ${text}\n`, { mode: 0o600 })
  const response = await fetch(SMS_GATEWAY_URL, {
    method: 'POST',
    body: new URLSearchParams({ phone, text }),
    signal: AbortSignal.timeout(GATEWAY_TIMEOUT_MS),
  })
  if (!response.ok) throw new Error(`The SMS gateway answered HTTP ${response.status}.`)
}
