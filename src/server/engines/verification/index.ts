/** Proof that someone holds a phone number, and the picture code that keeps scripts from asking for it. */
export { activateCode, checkCode, forgetCodes, sendCode, spendCode } from './codes'
export { issuePictureCode, spendPictureCode } from './picture-codes'
export { outboxFile } from './sender'
