/**
 * The phone's fingerprint check, through the browser's platform authenticator. An account is enrolled once on
 * a device, which leaves a key there; a later check passes only if the phone verified its owner to use that key.
 * The key's id is no secret. It is kept apart from the app's storage, which a switch of book empties.
 */

export type FingerprintOutcome =
  'recognised' | 'cancelled' | 'unsupported' | 'notEnrolled' | 'unavailable' | 'rejected' | 'timedOut' | 'failed'

const ES256 = -7
const RS256 = -257
const FLAGS_OFFSET = 32
const USER_VERIFIED = 0b100

/** For privacy's sake most browsers also report a wrong finger or a time-out as "not allowed". */
const ERROR_OUTCOMES: Partial<Record<string, FingerprintOutcome>> = {
  NotAllowedError: 'cancelled',
  TimeoutError: 'timedOut',
  NotSupportedError: 'unavailable',
  SecurityError: 'unavailable',
}

const keyIds = () => caches.open('fingerprint-keys')
const keyName = (account: string) => `/${encodeURIComponent(account)}`
const challenge = () => crypto.getRandomValues(new Uint8Array(32))

export async function isFingerprintSupported(): Promise<boolean> {
  if (!('PublicKeyCredential' in globalThis)) return false
  return PublicKeyCredential.isUserVerifyingPlatformAuthenticatorAvailable().catch(() => false)
}

async function keyIdOf(account: string): Promise<ArrayBuffer | undefined> {
  const stored = await (await keyIds()).match(keyName(account))
  return stored?.arrayBuffer()
}

export async function isFingerprintEnrolled(account: string): Promise<boolean> {
  return (await keyIdOf(account).catch(() => undefined)) !== undefined
}

export function enrolFingerprint(account: string): Promise<FingerprintOutcome> {
  return attempt(async () => {
    const key = await navigator.credentials.create({
      publicKey: {
        challenge: challenge(),
        rp: { name: '簿翎舟' },
        user: { id: new TextEncoder().encode(account), name: account, displayName: account },
        pubKeyCredParams: [ES256, RS256].map((alg) => ({ type: 'public-key', alg })),
        authenticatorSelection: { authenticatorAttachment: 'platform', userVerification: 'required' },
      },
    })
    if (!(key instanceof PublicKeyCredential)) return 'failed'
    await (await keyIds()).put(keyName(account), new Response(key.rawId))
    return 'recognised'
  })
}

export function verifyFingerprint(account: string): Promise<FingerprintOutcome> {
  return attempt(async () => {
    const id = await keyIdOf(account)
    if (!id) return 'notEnrolled'
    const key = await navigator.credentials.get({
      publicKey: {
        challenge: challenge(),
        allowCredentials: [{ type: 'public-key', id, transports: ['internal'] }],
        userVerification: 'required',
      },
    })
    return ownerWasVerified(key) ? 'recognised' : 'rejected'
  })
}

function ownerWasVerified(key: Credential | null): boolean {
  if (!(key instanceof PublicKeyCredential && key.response instanceof AuthenticatorAssertionResponse)) return false
  return (new DataView(key.response.authenticatorData).getUint8(FLAGS_OFFSET) & USER_VERIFIED) !== 0
}

async function attempt(check: () => Promise<FingerprintOutcome>): Promise<FingerprintOutcome> {
  if (!(await isFingerprintSupported())) return 'unsupported'
  try {
    return await check()
  } catch (error) {
    return (error instanceof DOMException && ERROR_OUTCOMES[error.name]) || 'failed'
  }
}
