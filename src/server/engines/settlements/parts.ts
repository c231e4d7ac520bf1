/** Reading a settlement's form: how much is paid into which account, left as a debt, and deducted from advances. */
import { fromCents, totalOf, type Cents } from '@/domain/money'
import { PAYMENT_TYPE } from '@/domain/orders'
import type { AccountShare, SettlementForm } from '@/protocol/stock/settlements'
import { refuse } from '@/server/db/refusal'

interface Parts {
  shares: AccountShare[]
  open: Cents
  deducted: Cents
  total: Cents
}

function sharesOf(form: SettlementForm): AccountShare[] {
  const { paytype_id, charge_id, charge_amount, multi_paytype_data: split } = form
  const amount = form.pay_amount ?? 0
  if (split?.length) return totalOf(split) === amount ? split : refuse('各账户金额的合计与本次金额不一致')
  if (amount === 0) return []
  return [{ paytype_id: paytype_id ?? refuse('请选择支付账户'), amount, charge_id, charge_amount }]
}

/** `balance` is what is still unexecuted. */
export function partsOf(form: SettlementForm, balance: Cents): Parts {
  const shares = sharesOf(form)
  if (shares.some(({ amount }) => amount === 0)) refuse('各账户的金额必须大于0')
  if (shares.some(({ amount, charge_amount }) => (charge_amount ?? 0) > amount)) refuse('手续费不能大于账单金额')

  const isFull = form.payment_type === PAYMENT_TYPE.Full
  const deducted = form.offset_amount ?? 0
  const open = form.unpay_amount ?? (isFull ? Math.max(balance - totalOf(shares) - deducted, 0) : 0)
  const total = totalOf(shares) + open + deducted
  if (total > balance) refuse(`本次处理的金额不能大于未执行金额${fromCents(balance)}`)
  if (total === 0) refuse('本次处理的金额必须大于0')
  if (isFull && total < balance) refuse(`整体处理的金额必须等于未执行金额${fromCents(balance)}`)
  return { shares, open, deducted, total }
}
