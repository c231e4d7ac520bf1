import { z } from 'zod'
import { UserServiceUrl } from '@/domain/services'
import { declareActions, reply, type Declared } from '../declare'
import { oneOf } from '../fields'

/** The scanned text exactly as it was read. */
const unique_id = z.string({ error: '二维码内容不能为空' })

export const scanLoginActions = declareActions(UserServiceUrl, {
  OnScanLoginQRCode: { request: z.object({ unique_id }), reply: reply() },
  ScanAuthorizedLogin: { request: z.object({ unique_id, is_login: oneOf([0, 1]) }), reply: reply() },
})

declare module '../declare' {
  interface UserService extends Declared<typeof scanLoginActions> {}
}
