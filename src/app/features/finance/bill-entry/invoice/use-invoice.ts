/** The invoice block of a bill form: the switch "是否开票", and the invoice that is filled in on the link page. */
import { computed, reactive } from 'vue'
import { getGlobalUserSetting } from '@/app/core/session'
import { useEvent } from '@/app/platform/events'
import { showTip } from '@/app/platform/feedback'
import { navigateTo } from '@/app/platform/navigation'
import { randomId } from '@/app/platform/transport'
import { settingRow } from '@/app/ui/form/setting-rows'
import { firstProblem, type Check } from '@/app/ui/operation/checks'
import { decimal, type Numeric } from '@/domain/money'
import { isBlankOrZero } from '@/domain/values'
import type { BillInfo } from '@/protocol/finance/bill-detail'
import { invoiceRecord } from './invoice-record'

interface InvoiceOptions {
  /** Of `INVOICE_TYPE`. */
  type: number
  /** The bill's amount: a negative one takes no invoice. */
  amount?: () => Numeric
  /** What must hold before the link page opens. */
  checks?: readonly Check[]
  /** An invoice that is stored with the bill keeps the switch on. */
  locksStored?: boolean
}

export function useInvoice({ type, amount, checks = [], locksStored = false }: InvoiceOptions) {
  const row = settingRow('invoice')
  const state = reactive({
    needed: row.shown && getGlobalUserSetting()?.is_need_invoice === 1,
    locked: false,
    record: invoiceRecord(type),
  })
  const canLink = computed(() => state.needed && decimal(amount?.()).gte(0))
  const spageName = randomId()
  useEvent(`${spageName}addInvoice`, (record) => (state.record = record))

  return {
    row,
    state,
    canLink,
    turn(on: boolean) {
      if (state.locked && !on) showTip('该账单已关联发票，不能关闭开票')
      else state.needed = on
    },
    link() {
      const problem = firstProblem(checks)
      if (problem) showTip(problem)
      else void navigateTo('addBillInvoice', { invoiceInfo: JSON.stringify(state.record), spageName })
    },
    /** The stored picture does not come with the bill; the back end keeps it while the record names none. */
    fill({ is_need_invoice, invoice_detail: [stored] = [] }: Pick<BillInfo, 'is_need_invoice' | 'invoice_detail'>) {
      state.needed = is_need_invoice === 1
      state.locked = locksStored && stored !== undefined
      state.record = invoiceRecord(type, stored)
    },
    check: row.check(() => state.record.amount, '发票不能为空'),
    /** The milder check of debts and write-offs, which lets the switch be turned off. */
    checkWhenNeeded: () =>
      row.required && canLink.value && isBlankOrZero(state.record.amount) ? '请添加发票' : undefined,
    fields: () => ({ is_need_invoice: Number(state.needed), invoice_data: JSON.stringify(state.record) }),
    reset() {
      Object.assign(state, { needed: false, locked: false, record: invoiceRecord(type) })
    },
  }
}

export type Invoice = ReturnType<typeof useInvoice>
