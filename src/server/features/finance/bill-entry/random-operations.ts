import { M_FLOW_TYPE, type FlowType } from '@/domain/codes'
import { decimal, sumMoney, toMoney } from '@/domain/money'
import { FinanceServiceUrl } from '@/domain/services'
import type { BillFields, Books } from '@/server/testing/books'
import type { Dice, RandomOperations } from '@/server/testing/random-operation'

const { Income, Expenditure, Receivable } = M_FLOW_TYPE

function save(books: Books, dice: Dice, flowType: FlowType | undefined, fields: BillFields) {
  const amount = dice.amount()
  const bill: BillFields = {
    amount: dice.oneIn(8) ? toMoney(decimal(amount).neg()) : amount,
    paytype_id: dice.pick([books.cash, books.bank]),
    charge_amount: dice.oneIn(3) ? dice.amount(100) : undefined,
    ...fields,
  }
  return books.owner.send(FinanceServiceUrl, flowType === Income ? books.income(bill) : books.expenditure(bill))
}

const anyParty = (books: Books, dice: Dice): BillFields => ({
  payee_id: dice.pick([books.customer, books.otherCustomer]),
  is_receivablepayable: dice.oneIn(2) ? 1 : 0,
})

function anyLines(books: Books, dice: Dice, flowType: FlowType | undefined): BillFields {
  const { category_id } = flowType === Income ? books.income() : books.expenditure()
  const lines = Array.from({ length: dice.oneIn(2) ? 2 : 3 }, () => ({
    category_id,
    amount: dice.amount(),
    paytype_id: dice.pick([books.cash, books.bank]),
    charge_amount: dice.oneIn(3) ? dice.amount(100) : undefined,
  }))
  return { multi_accounting_list: JSON.stringify(lines) }
}

export default {
  audited: [Income, Expenditure],
  operations: {
    add: (books, dice) => save(books, dice, dice.pick([Income, Expenditure]), anyParty(books, dice)),
    edit(books, dice) {
      const bill = dice.bill(({ flowType }) => flowType === Income || flowType === Expenditure)
      const party = dice.oneIn(2) ? anyParty(books, dice) : {}
      return bill && save(books, dice, bill.flowType, { bill_id: bill.id, ...party })
    },
    saveLines(books, dice) {
      const stored = dice.oneIn(2) ? dice.bill(({ part }) => part === 'sum') : undefined
      const flowType = stored?.flowType ?? dice.pick([Income, Expenditure])
      return save(books, dice, flowType, { bill_id: stored?.id, ...anyLines(books, dice, flowType) })
    },
    split(books, dice) {
      const { date, category_id, paytype_id } = books.expenditure()
      const amounts = [dice.amount(), dice.amount()]
      const divide_list = JSON.stringify(amounts.map((amount) => ({ date, amount })))
      const series = { amount: sumMoney(amounts), category_id, paytype_id, divide_list }
      return books.owner.send(FinanceServiceUrl, { action: 'SaveDivideExpenditure', ...series })
    },
    writeOffDebts: (books, dice) =>
      save(books, dice, dice.pick([Income, Expenditure]), {
        bill_id: dice.oneIn(4) ? dice.bill(({ flowType }) => flowType === Income)?.id : undefined,
        ...anyParty(books, dice),
        is_receivablepayable: 0,
        is_receivablepayable_offset: 1,
      }),
    convert(books, dice) {
      const debt = dice.bill(({ flowType }) => flowType === Receivable || flowType === M_FLOW_TYPE.Payable)
      return (
        debt &&
        save(books, dice, debt.flowType === Receivable ? Income : Expenditure, {
          amount: dice.amount(debt.amount),
          bad_amount: dice.oneIn(3) ? dice.amount(1000) : undefined,
          relation_type: 1,
          relation_id: debt.id,
        })
      )
    },
  },
} satisfies RandomOperations
