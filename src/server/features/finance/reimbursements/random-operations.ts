import { M_EXP_RELATION_TYPE, M_FLOW_TYPE } from '@/domain/codes'
import { FinanceServiceUrl } from '@/domain/services'
import type { Bill } from '@/server/db/tables/bills'
import type { Books } from '@/server/testing/books'
import type { Dice, RandomOperations } from '@/server/testing/random-operation'

const isClaim = ({ flowType, part }: Bill) => flowType === M_FLOW_TYPE.Declare && part !== 'line'

function save(books: Books, dice: Dice, stored?: Bill) {
  const line = () => ({ amount: dice.amount(), category_id: books.subject('办公费用') })
  const hasLines = stored ? stored.part === 'sum' : dice.oneIn(3)
  const lines = hasLines ? Array.from({ length: dice.pick([1, 2, 3]) ?? 1 }, line) : []
  const fields = { reimbursementId: stored?.id, ...line(), multi_accounting_list: JSON.stringify(lines) }
  return books.owner.send(FinanceServiceUrl, books.reimbursement(fields))
}

export default {
  audited: [M_FLOW_TYPE.Declare],
  operations: {
    claim: (books, dice) => save(books, dice),
    editClaim: (books, dice) => save(books, dice, dice.bill(isClaim)),
    payClaim(books, dice) {
      const item = dice.bill(({ flowType, part }) => flowType === M_FLOW_TYPE.Declare && part !== 'sum')
      if (!item) return undefined
      const paid = { amount: dice.amount(item.amount), paytype_id: books.cash, category_id: books.subject('办公费用') }
      const payment = books.expenditure({
        ...paid,
        relation_type: M_EXP_RELATION_TYPE.Reimbursement,
        relation_id: item.headId ?? item.id,
        multi_accounting_list: item.headId ? JSON.stringify([{ ...paid, id: item.id }]) : undefined,
      })
      return books.owner.send(FinanceServiceUrl, payment)
    },
  },
} satisfies RandomOperations
