/** What an SMS code is asked for (`code_type`). A code serves only the purpose it was sent for. */
export const CODE_PURPOSE = { signIn: 1, forgottenPassword: 2, cancellation: 3, newPhone: 4, clearBook: 5 } as const
export type CodePurpose = (typeof CODE_PURPOSE)[keyof typeof CODE_PURPOSE]

export const PHONE_LENGTH = 11
export const SMS_CODE_LENGTH = 6

/** The bare digits of a phone number or a code that was copied from contacts or a message: "+86 138-0000-0001". */
export const ungrouped = (text: string) => text.replace(/[\s\p{Pd}\p{Cf}]/gu, '').replace(/^\+86/, '')
