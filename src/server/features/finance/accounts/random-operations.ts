import { M_FLOW_TYPE } from '@/domain/codes'
import { INITIAL_BALANCE_CHANGE } from '@/domain/master-data'
import { FinanceServiceUrl } from '@/domain/services'
import type { RandomOperations } from '@/server/testing/random-operation'

export default {
  audited: [M_FLOW_TYPE.BalanceInit],
  operations: {
    changeInitialBalance: (books, dice) =>
      books.owner.post(FinanceServiceUrl, {
        action: 'SavePayTypeBalance',
        paytype_id: dice.oneIn(2) ? books.cash : books.bank,
        op_type: dice.oneIn(3) ? INITIAL_BALANCE_CHANGE.lower : INITIAL_BALANCE_CHANGE.raise,
        amount: dice.amount(),
      }),
  },
} satisfies RandomOperations
