import { canAdd } from '@/app/core/permissions'
import { canWriteOff } from '@/app/core/write-off-right'
import { startBadDebt, startWriteOff } from '@/app/features/finance/write-offs'
import { navigateTo } from '@/app/platform/navigation'
import type { DrillTarget } from '@/app/ui/list/drill-down/target'
import type { GridAction } from '@/app/ui/tabs/actions'
import type { DebtSide } from './sides'

/** What the add button offers, preset to the drill-down if there is one. Without the right there is no button. */
export function debtOperations(side: DebtSide, detail?: DrillTarget): GridAction[] | false {
  if (!canAdd(side.module)) return false
  const { add, writeOff, offset } = side.operations
  const operations: (GridAction | false)[] = [
    {
      name: add,
      icon: 'ri-file-add-line',
      run: () => navigateTo('addReceivablePayBill', { flow_type: side.flowType, ...detail }),
    },
    { name: writeOff, icon: 'ri-hand-coin-line', tone: 'success', run: () => startWriteOff(side.writeOff, detail) },
    canWriteOff('receivable_hg_payable') && {
      name: offset,
      icon: 'ri-arrow-left-right-line',
      tone: 'purple',
      run: () => startWriteOff('receivable_hg_payable', detail),
    },
    { name: '坏账核销', icon: 'ri-file-damage-line', tone: 'danger', run: () => startBadDebt(side.badType, detail) },
  ]
  return operations.filter((operation) => operation !== false)
}
