import { PETTY_CASH_CATEGORY } from '@/domain/bills'
import { M_CANCELLATION_TYPE, M_FLOW_TYPE } from '@/domain/codes'
import { fromCents } from '@/domain/money'
import { FinanceServiceUrl } from '@/domain/services'
import type { Books } from '@/server/testing/books'
import { issueRequest, returnRequest } from '@/server/testing/petty-cash'
import type { Dice, RandomOperations } from '@/server/testing/random-operation'
import { itemRequest, saved, writeOffRequest, type Shares } from '@/server/testing/write-offs'

const { PettyCash, ApplyPettyCash } = M_FLOW_TYPE

const post = (books: Books, request: { action: string }) => books.owner.send(FinanceServiceUrl, request)
const anyFee = (dice: Dice) => ({ charge_amount: dice.oneIn(3) ? dice.amount(100) : undefined })
const anyIssue = (dice: Dice) =>
  dice.bill(({ flowType, category }) => flowType === PettyCash && category === PETTY_CASH_CATEGORY.Issue)

async function taking(books: Books, dice: Dice, amount: string): Promise<Shares> {
  return [[anyIssue(dice)?.id ?? (await saved(books, issueRequest(books, dice.amount()))), amount]]
}

export default {
  audited: [PettyCash, ApplyPettyCash],
  operations: {
    issuePettyCash(books, dice) {
      const bill_id = dice.oneIn(2) ? anyIssue(dice)?.id : undefined
      return post(books, issueRequest(books, dice.amount(), { bill_id, ...anyFee(dice) }))
    },
    async returnPettyCash(books, dice) {
      return post(books, returnRequest(books, await taking(books, dice, dice.amount(30_000)), anyFee(dice)))
    },
    async payFromPettyCash(books, dice) {
      const amount = dice.amount(30_000)
      const debts: Shares = [[await saved(books, itemRequest(books, M_CANCELLATION_TYPE.Pay_Debt, amount)), amount]]
      const holder = { is_petty_cash_offset: 1, employee_id: books.owner.employeeId }
      return post(
        books,
        writeOffRequest(books, 'pettycash_hg_payable', debts, await taking(books, dice, amount), holder),
      )
    },
    convertApplication(books, dice) {
      const application = dice.bill(({ flowType }) => flowType === ApplyPettyCash)
      if (!application || dice.oneIn(3)) {
        return books.owner.post(FinanceServiceUrl, { action: 'SaveFundApply', money: dice.amount() })
      }
      return post(books, issueRequest(books, fromCents(application.amount), { relation_id: application.id }))
    },
  },
} satisfies RandomOperations
