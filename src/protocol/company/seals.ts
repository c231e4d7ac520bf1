import { z } from 'zod'
import { FinanceServiceUrl } from '@/domain/services'
import { declareActions, reply, type Declared } from '../declare'
import { date, id, text } from '../fields'

export interface SealRow {
  id: number
  /** A seal has one of these two; the other is empty. */
  date: string
  project_name: string
  remark: string
  add_time: string
}

const remark = text('备注信息', 2000)

export const sealActions = declareActions(FinanceServiceUrl, {
  SaveAccountSealDate: { request: z.object({ date: date('封账日期'), remark }), reply: reply() },
  SaveAccountSealProject: {
    request: z.object({ project_id: id('封账项目'), project_name: text('封账项目'), remark }),
    reply: reply(),
  },
  GetAccountSealList: { request: z.object({}), reply: reply<{ SealList: SealRow[] }>() },
  DeleteAccountSeal: { request: z.object({ seal_id: id('封账记录') }), reply: reply() },
})

declare module '../declare' {
  interface FinanceService extends Declared<typeof sealActions> {}
}
