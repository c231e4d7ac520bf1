/** Transfers between payment accounts. They are listed, opened, audited and deleted like any other bill. */
import { z } from 'zod'
import { FinanceServiceUrl } from '@/domain/services'
import { attachmentFields } from '../company/attachments'
import { shownName } from './bill-form'
import { declareActions, reply, type Declared } from '../declare'
import { blankable, date, decimalText, id, longText, money, optionalId } from '../fields'

export const transferActions = declareActions(FinanceServiceUrl, {
  /** An edit changes only date, fee, remark and attachments. */
  SavePayTypeTransfer: {
    request: z.object({
      /** The out-flow. */
      transfer_id: optionalId('转账编号'),
      amount: money('转账金额').refine((cents) => cents > 0, { error: '转账金额必须大于0' }),
      /** Comes out of the amount. */
      charge_amount: blankable(money('手续费')),
      paytype_id: id('转出账户'),
      paytype_name: shownName,
      paytype_id2: id('转入账户'),
      paytype_name2: shownName,
      /** The rates of the two accounts' currencies by which the form worked out the credited amount. */
      exchange_rate: blankable(decimalText('转出账户汇率')),
      exchange_rate2: blankable(decimalText('转入账户汇率')),
      date: date('转账日期'),
      remark: longText(),
      ...attachmentFields,
    }),
    reply: reply<{ bill_id: number }>(),
  },
})

declare module '../declare' {
  interface FinanceService extends Declared<typeof transferActions> {}
}
