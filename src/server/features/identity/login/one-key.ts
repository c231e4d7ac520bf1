import { z } from 'zod'
import type { ServerConfig } from '@/server/config'
import { refuse } from '@/server/db/refusal'

const VERIFIER_TIMEOUT_MS = 10_000
const confirmation = z.object({ phone: z.string() })

/** The phone number for which the carrier issued a token. Only the verifier of the settings is believed. */
export async function verifiedPhone({ ONE_KEY_VERIFIER_URL }: ServerConfig, token: Record<string, string>) {
  if (!ONE_KEY_VERIFIER_URL) refuse('暂未开通一键登录')
  try {
    const response = await fetch(ONE_KEY_VERIFIER_URL, {
      method: 'POST',
      body: new URLSearchParams(token),
      signal: AbortSignal.timeout(VERIFIER_TIMEOUT_MS),
    })
    return confirmation.parse(response.ok && (await response.json())).phone
  } catch {
    return refuse('一键登录校验失败')
  }
}
