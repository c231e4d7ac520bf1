/** How the screens that ask for an SMS code differ. */
import type { MessageStyle } from '@/app/ui/operation/messages'
import { CODE_PURPOSE, type CodePurpose } from '@/domain/verification'

export interface Screen {
  purpose: CodePurpose
  /** Ends the id of a send. */
  letter: string
  /** What is checked, in order, before the running countdown. */
  checks: readonly ('picture' | 'number')[]
  pictureMissing: string
  show: Record<'check' | 'refusal' | 'pictureRefusal' | 'pictureOffline', MessageStyle>
  /** A send asks again for a picture that did not come. */
  fetchesMissingPicture?: boolean
}

const USUAL = {
  letter: 'r',
  checks: ['number'],
  pictureMissing: '请先输入图形验证码~',
  show: { check: 'tip', refusal: 'tip', pictureRefusal: 'tip', pictureOffline: 'toast' },
} as const

const DESTRUCTIVE = { checks: ['picture', 'number'], pictureMissing: '请先输入图形验证码' } as const

export const SCREENS = {
  signIn: {
    ...USUAL,
    purpose: CODE_PURPOSE.signIn,
    checks: ['number', 'picture'],
    show: { ...USUAL.show, pictureRefusal: 'silent', pictureOffline: 'silent' },
  },
  registration: {
    ...USUAL,
    purpose: CODE_PURPOSE.signIn,
    checks: ['picture', 'number'],
    fetchesMissingPicture: true,
  },
  forgottenPassword: { ...USUAL, purpose: CODE_PURPOSE.forgottenPassword },
  newPhone: { ...USUAL, purpose: CODE_PURPOSE.newPhone },
  cancellation: {
    ...DESTRUCTIVE,
    purpose: CODE_PURPOSE.cancellation,
    letter: 'f',
    show: { check: 'toast', refusal: 'toast', pictureRefusal: 'silent', pictureOffline: 'toast' },
  },
  clearBook: {
    ...DESTRUCTIVE,
    purpose: CODE_PURPOSE.clearBook,
    letter: 'c',
    show: { check: 'toast', refusal: 'tip', pictureRefusal: 'silent', pictureOffline: 'silent' },
  },
} satisfies Record<string, Screen>
