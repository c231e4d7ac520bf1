/** The lines of a form. They are typed on a page of their own, which gets the whole list and hands it back. */
import { computed, shallowRef } from 'vue'
import type { QueryTo } from '@/app/platform/address'
import { useEvent } from '@/app/platform/events'
import { navigateTo } from '@/app/platform/navigation'
import { storage } from '@/app/platform/storage'
import { randomId } from '@/app/platform/transport'
import type { BillRow } from '@/protocol/finance/bill-list'
import { storedLine, totalsOf, type Line } from './line'
import { firstLineProblem, type LineCheck } from './line-checks'
import { LINE_KINDS, type LineKindName } from './line-kinds'

/** `query` is what else the lines page is to be told. */
export function useLines(name: LineKindName, query?: () => Omit<QueryTo<'addMultiIncomeBill'>, 'spageName'>) {
  const kind = LINE_KINDS[name]
  const list = shallowRef<Line[]>([])
  const spageName = randomId()
  useEvent(`${spageName}${kind.answer}`, (edited) => (list.value = edited))

  return {
    kind,
    list,
    totals: computed(() => totalsOf(list.value)),
    edit() {
      storage.set(kind.storageKey, list.value)
      void navigateTo(kind.page, { spageName, ...query?.() })
    },
    remove(position: number) {
      list.value = list.value.filter((_, index) => index !== position)
    },
    fill(rows: readonly BillRow[]) {
      list.value = rows.map(storedLine)
    },
    /** A check of the form that puts every line to these. */
    check: (checks: readonly LineCheck[]) => () => firstLineProblem(list.value, checks),
  }
}

export type Lines = ReturnType<typeof useLines>
