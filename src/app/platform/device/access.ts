/**
 * What the user has allowed this site to use. Some capabilities need no permission, since the browser shows a
 * chooser of its own each time; others no browser offers at all.
 */
import { isBluetoothAvailable } from './bluetooth'

type AccessState = 'unasked' | 'granted' | 'denied'

interface Access {
  state(): Promise<AccessState>
  /** Asks the user, if there is anything to ask, and tells whether the capability may be used. */
  request(): Promise<boolean>
}

function fixed(isGranted: () => boolean | Promise<boolean>): Access {
  return { state: async () => ((await isGranted()) ? 'granted' : 'denied'), request: async () => isGranted() }
}

function asked(name: PermissionName, request: Access['request']): Access {
  async function state(): Promise<AccessState> {
    try {
      const status = await navigator.permissions.query({ name })
      return status.state === 'prompt' ? 'unasked' : status.state
    } catch {
      return 'unasked'
    }
  }
  return { state, request: async () => (await state()) === 'granted' || request() }
}

/** Only the user's "no" is a refusal: a missing camera is for the feature to report, in its own words. */
async function requestMedia(media: MediaStreamConstraints): Promise<boolean> {
  try {
    const stream = await navigator.mediaDevices.getUserMedia(media)
    for (const track of stream.getTracks()) track.stop()
    return true
  } catch (error) {
    return !(error instanceof DOMException && error.name === 'NotAllowedError')
  }
}

function requestLocation(): Promise<boolean> {
  return new Promise((resolve) => {
    navigator.geolocation.getCurrentPosition(
      () => resolve(true),
      (error) => resolve(error.code !== error.PERMISSION_DENIED),
    )
  })
}

const ALWAYS = fixed(() => true)
const NEVER = fixed(() => false)

export const deviceAccess = {
  // Without HTTPS there is nothing to ask, and a photo can still be taken through the system's chooser.
  camera: globalThis.isSecureContext ? asked('camera', () => requestMedia({ video: true })) : ALWAYS,
  microphone: asked('microphone', () => requestMedia({ audio: true })),
  location: asked('geolocation', requestLocation),
  notifications: fixed(() => 'Notification' in globalThis && Notification.permission === 'granted'),
  bluetooth: fixed(isBluetoothAvailable),
  album: ALWAYS,
  phone: ALWAYS,
  install: ALWAYS,
  contacts: NEVER,
  calendar: NEVER,
  reminders: NEVER,
  sms: NEVER,
  phoneIdentity: NEVER,
} satisfies Record<string, Access>

export type Capability = keyof typeof deviceAccess
