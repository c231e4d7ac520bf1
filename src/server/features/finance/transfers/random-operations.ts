import { M_FLOW_TYPE } from '@/domain/codes'
import { fromCents } from '@/domain/money'
import { FinanceServiceUrl } from '@/domain/services'
import type { Books } from '@/server/testing/books'
import type { Dice, RandomOperations } from '@/server/testing/random-operation'

function save(books: Books, dice: Dice, transfer: { transfer_id?: number; amount: string; fromCash: boolean }) {
  const { fromCash, ...fields } = transfer
  const [paytype_id, paytype_id2] = fromCash ? [books.cash, books.bank] : [books.bank, books.cash]
  const charge_amount = dice.oneIn(2) ? dice.amount(100) : ''
  const request = { ...fields, paytype_id, paytype_id2, charge_amount, date: '2025-03-10' }
  return books.owner.post(FinanceServiceUrl, { action: 'SavePayTypeTransfer', ...request })
}

export default {
  audited: [M_FLOW_TYPE.TransferOut],
  operations: {
    transfer: (books, dice) => save(books, dice, { amount: dice.amount(), fromCash: dice.oneIn(2) }),
    editTransfer(books, dice) {
      const bill = dice.bill(({ flowType }) => flowType === M_FLOW_TYPE.TransferOut)
      if (!bill) return undefined
      const fromCash = bill.accountId === books.cash
      return save(books, dice, { transfer_id: bill.id, amount: fromCents(bill.amount), fromCash })
    },
  },
} satisfies RandomOperations
