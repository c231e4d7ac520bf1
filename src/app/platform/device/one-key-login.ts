/** Signing in by the phone's own number is a service of the carrier's native kit, which no browser can reach. */

type OneKeyOutcome =
  | { ok: true; openid: string; access_token: string }
  | {
      ok: false
      step: 'preLogin' | 'authorise'
      reason: 'noMobileData' | 'poorNetwork' | 'preLoginRefused' | 'left' | 'unsupported'
    }

export async function authoriseByPhoneNumber(): Promise<OneKeyOutcome> {
  return { ok: false, step: 'preLogin', reason: 'unsupported' }
}
