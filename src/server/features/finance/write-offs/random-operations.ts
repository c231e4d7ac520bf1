import { M_BAD_TYPE, M_CANCELLATION_TYPE, M_FLOW_TYPE, type CancellationType } from '@/domain/codes'
import { keysOf } from '@/domain/records'
import { FinanceServiceUrl } from '@/domain/services'
import { badDebtKindOf, OFFSETS, SINGLE_WRITE_OFFS } from '@/domain/write-off-kinds'
import type { Books } from '@/server/testing/books'
import type { Dice, RandomOperations } from '@/server/testing/random-operation'
import { itemRequest, listOf, saved, writeOffRequest, type Shares } from '@/server/testing/write-offs'

const { Receivable, Payable, PreReceivable, PrePayable, BadBill } = M_FLOW_TYPE
const BAD_TYPES = Object.values(M_BAD_TYPE)
const COUNTERPARTY_OFFSETS = keysOf(OFFSETS).filter((code) => OFFSETS[code].nature !== 'pettyCash')

/** Small beside most items, so that a write-off usually fits. */
const share = (dice: Dice) => dice.amount(30_000)
const anyKind = (dice: Dice) => badDebtKindOf(dice.pick(BAD_TYPES) ?? null)
const post = (books: Books, request: { action: string }) => books.owner.send(FinanceServiceUrl, request)

/** An item of that kind in whatever state, or a new one where there is none. */
async function itemOf(books: Books, dice: Dice, kind: CancellationType): Promise<number> {
  const found = dice.bill(({ itemKind, counterpartyId }) => itemKind === kind && counterpartyId === books.customer)
  return found?.id ?? saved(books, itemRequest(books, kind, dice.amount()))
}

async function taking(books: Books, dice: Dice, kind: CancellationType, amount = share(dice)): Promise<Shares> {
  return [[await itemOf(books, dice, kind), amount]]
}

export default {
  audited: [Receivable, Payable, PreReceivable, PrePayable, BadBill],
  operations: {
    async saveItem(books, dice) {
      const kind = anyKind(dice).itemKind
      const bill_id = dice.oneIn(2) ? await itemOf(books, dice, kind) : undefined
      return post(books, itemRequest(books, kind, dice.amount(), { bill_id }))
    },
    async writeOff(books, dice) {
      const code = dice.pick(keysOf(SINGLE_WRITE_OFFS)) ?? 'receive_debt'
      return post(books, writeOffRequest(books, code, await taking(books, dice, SINGLE_WRITE_OFFS[code].itemKind)))
    },
    async offsetItems(books, dice) {
      const code = dice.pick(COUNTERPARTY_OFFSETS) ?? 'receivable_hg_payable'
      const amount = share(dice)
      const first = await taking(books, dice, OFFSETS[code].itemKind, amount)
      const second = await taking(books, dice, OFFSETS[code].secondItemKind, amount)
      return post(books, writeOffRequest(books, code, first, second))
    },
    async badDebt(books, dice) {
      const { code, itemKind, bad } = anyKind(dice)
      const fields = { action: 'SaveAccountBad', bad_type: bad.type }
      return post(books, writeOffRequest(books, code, await taking(books, dice, itemKind), [], fields))
    },
    async writeOffByIncome(books, dice) {
      const amount = share(dice)
      const bill_id = await books.earn({ amount, payee_id: books.customer })
      const list = listOf(await taking(books, dice, M_CANCELLATION_TYPE.Receive_Debt, amount))
      return books.owner.post(FinanceServiceUrl, { action: 'ReceiveDebtByIncome', bill_id, ...list })
    },
    async offsetNegative(books, dice) {
      const cancellation_type = dice.oneIn(2) ? M_CANCELLATION_TYPE.Receive_Debt : M_CANCELLATION_TYPE.Pay_Debt
      const list = listOf(await taking(books, dice, cancellation_type))
      const data_id = await saved(books, itemRequest(books, cancellation_type, `-${dice.amount()}`))
      return books.owner.post(FinanceServiceUrl, { action: 'MinusHGCancellation', cancellation_type, data_id, ...list })
    },
  },
} satisfies RandomOperations
