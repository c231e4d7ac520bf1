/**
 * A write-off takes a form and an allocation page. Where the counterparty is known, the allocation comes first and
 * then gives its place to the form; otherwise the form comes first and asks for the counterparty.
 */
import { navigateTo } from '@/app/platform/navigation'
import type { BadType } from '@/domain/codes'
import { DETAIL_TYPE, drilledTo, type DrillDown } from '@/domain/drill-down'
import { badDebtKindOf, WRITE_OFF_KINDS, type WriteOffCode } from '@/domain/write-off-kinds'

export function counterpartyOf(context: DrillDown) {
  const counterparty = drilledTo(DETAIL_TYPE.Counterparty, context)
  return counterparty && { payee_id: counterparty.id, payee_name: counterparty.name }
}

export function startWriteOff(code: WriteOffCode, context: DrillDown = {}): void {
  const counterparty = counterpartyOf(context)
  if (!counterparty) return void navigateTo('addPreReceivablePayCheck', { add_type: code, ...context })
  const first = { ...counterparty, is_first_entry: 1 } as const
  if (WRITE_OFF_KINDS[code].step === 'offset') void navigateTo('checkHgBill', { ...first, check_type: code })
  else void navigateTo('checkPreReceivablePayBill', { ...first, add_type: code })
}

export function startBadDebt(badType: BadType, context: DrillDown = {}): void {
  const counterparty = counterpartyOf(context)
  const add_type = badDebtKindOf(badType).code
  if (!counterparty) void navigateTo('addAccountBad', { bad_type: badType, ...context })
  else void navigateTo('checkPreReceivablePayBill', { ...counterparty, add_type, is_first_entry: 1, is_bad: 1 })
}
