/*
 * Declares two requests about a scanned QR code: one hands over its text, the other sends that
 * text with an answer in `is_login`, which stays 0 or 1.
 */
import { z } from 'zod'
import { UserServiceUrl } from '@/domain/services'
import { declareActions, reply, type Declared } from '../declare'
import { oneOf, verbatim } from '../fields'

/** The scanned text exactly as it was read. */
const unique_id = verbatim('二维码内容', 8000)

export const scanLoginActions = declareActions(UserServiceUrl, {
  OnScanLoginQRCode: { request: z.object({ unique_id }), reply: reply() },
  ScanAuthorizedLogin: { request: z.object({ unique_id, is_login: oneOf([0, 1]) }), reply: reply() },
})

declare module '../declare' {
  interface UserService extends Declared<typeof scanLoginActions> {}
}
