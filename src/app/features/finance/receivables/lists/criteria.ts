/** What the lists of debts and of their payments can be searched and sorted by. Call these in a setup. */
import { counterparty, creator, department, handler, project, subjects } from '@/app/features/tools/pickers'
import type { DrillTarget } from '@/app/ui/list/drill-down/target'
import { alwaysWhile, type Filter } from '@/app/ui/list/filter'
import { amountRange, auditStatus, billDates, entryDates, keyword } from '@/app/ui/list/filters'
import { zeroSwitch } from '@/app/ui/list/tools'
import { DETAIL_TYPE } from '@/domain/drill-down'
import type { DebtSide } from '../sides'

interface BillSearchOptions {
  detail?: DrillTarget
  withHandler?: boolean
  /** While this holds, keyword, creator, dates and amounts count as soon as they are filled in. */
  isEager?: () => boolean
}

/** Spread into `useSearchList`. A drill-down has no row for what it is already kept to. */
export function billSearch(side: DebtSide, { detail, withHandler = true, isEager = () => false }: BillSearchOptions) {
  const eager = <Entry extends Filter>(filter: Entry) => alwaysWhile(isEager, filter)
  const projectRow = detail?.detail_type !== DETAIL_TYPE.Project && project()
  const first = [
    eager(keyword()),
    auditStatus('audit_status'),
    subjects(side.paidBy),
    detail?.detail_type !== DETAIL_TYPE.Counterparty && counterparty(),
    projectRow,
  ] as const
  const [handlerRow, departmentRow] = [withHandler && handler(), department()]
  const last = [eager(creator()), eager(billDates()), eager(amountRange()), eager(entryDates())] as const
  return {
    projectRow,
    filters: [...first, handlerRow, departmentRow, ...last] as const,
    summaryOrder: [...first, departmentRow, handlerRow, ...last],
    summaryTap: 'nothing' as const,
  }
}

/** One stored switch serves every list of debts. */
export const openOnly = () => zeroSwitch({ key: 'selectReceivableDetailMoreZero', field: 'amount_balance_zero', on: 2 })
