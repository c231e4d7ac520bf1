import { z } from 'zod'
import { UserServiceUrl } from '@/domain/services'
import { declareActions, reply, type Declared } from '../declare'
import { optionalId, paging, text } from '../fields'

export interface LogEntry {
  id: number
  user_name: string
  /** The operation, as text to show. */
  action_type: string
  /** The channel through which it was done, as text to show. */
  app_type: string
  add_time: string
  remark: string
}

export const logActions = declareActions(UserServiceUrl, {
  /** One record's log, named by `bill_id` or `data_id`; with neither, the whole book's. */
  GetLogList: {
    request: z.object({
      ...paging,
      keyword: text('关键词'),
      /** Not needed to find the record, since all documents draw their ids from one sequence. */
      flow_type: optionalId('单据类型'),
      bill_id: optionalId(),
      data_id: optionalId(),
    }),
    reply: reply<{ LogList: LogEntry[] }>(),
  },
})

declare module '../declare' {
  interface UserService extends Declared<typeof logActions> {}
}
