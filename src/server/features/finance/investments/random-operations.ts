import { INVESTMENT_CATEGORY } from '@/domain/bills'
import { M_FLOW_TYPE, type FlowType } from '@/domain/codes'
import { FinanceServiceUrl } from '@/domain/services'
import type { RandomOperation, RandomOperations } from '@/server/testing/random-operation'

const { Investment, Bonus } = M_FLOW_TYPE

const save =
  (action: string, kind: FlowType): RandomOperation =>
  (books, dice) =>
    books.owner.send(FinanceServiceUrl, {
      action,
      bill_id: dice.oneIn(3) ? dice.bill(({ flowType }) => flowType === kind)?.id : undefined,
      category_id: dice.pick(Object.values(INVESTMENT_CATEGORY)),
      amount: dice.amount(),
      charge_amount: dice.oneIn(3) ? dice.amount(100) : undefined,
      date: '2025-03-10',
      sponsor_id: books.shareholder,
      paytype_id: dice.pick([books.cash, books.bank]),
    })

export default {
  audited: [Investment, Bonus],
  operations: { invest: save('SaveInvestment', Investment), payDividend: save('SaveBonus', Bonus) },
} satisfies RandomOperations
