import { canAdd } from '@/app/core/permissions'
import { canWriteOff } from '@/app/core/write-off-right'
import { startBadDebt, startWriteOff } from '@/app/features/finance/write-offs'
import { navigateTo } from '@/app/platform/navigation'
import type { DrillTarget } from '@/app/ui/list/drill-down/target'
import type { GridAction } from '@/app/ui/tabs/actions'
import type { Advance } from './kinds'

/** What the add button offers, preset to the drill-down if there is one. Without the right there is no button. */
export function advanceOperations(kind: Advance, detail?: DrillTarget): GridAction[] | false {
  if (!canAdd(kind.module)) return false
  const { captions, offsets = [] } = kind
  return [
    {
      name: captions.add,
      icon: 'ri-file-add-line',
      run: () => navigateTo('addPreReceivablePay', { add_type: kind.code, ...detail }),
    },
    { name: captions.refund, icon: 'ri-refund-2-line', tone: 'success', run: () => startWriteOff(kind.refund, detail) },
    { name: captions.use, icon: 'ri-shopping-bag-3-line', tone: 'warning', run: () => startWriteOff(kind.use, detail) },
    ...offsets
      .filter(([, code]) => canWriteOff(code))
      .map(([name, code]): GridAction => ({
        name,
        icon: 'ri-arrow-left-right-line',
        tone: 'purple',
        run: () => startWriteOff(code, detail),
      })),
    { name: captions.bad, icon: 'ri-file-damage-line', tone: 'danger', run: () => startBadDebt(kind.badType, detail) },
  ]
}
