/**
 * The allocation shape: one list of open items and the amount entered for each. Loading and saving are a form's:
 * its `load` calls `fill`, its `checks` are taken from here, and `AllocationPage` draws both.
 */
import { computed, reactive, shallowRef, type Ref } from 'vue'
import {
  allocatedTotal,
  findLineFault,
  fullShare,
  isAllocated,
  limitEntry,
  smallestOf,
  spreadTotal,
  type AllocationLine,
} from '@/domain/allocation'
import { decimal, m_formatDecimal, toMoney, type Money, type Numeric } from '@/domain/money'
import { IF_FILLED, showRows, subjectOf, type DetailRow, type ShownRow } from '../detail/rows'
import type { Check } from '../operation/checks'
import { WRITE_OFF_WORDING, type AllocationWording } from './wording'

interface OpenItem {
  id: number
  date?: string
  category_name?: string
  category_name2?: string
  project_name?: string
  remark?: string
}

export type Chosen<Item> = Item & { select_amount: Money }

interface AllocationOptions<Item> {
  balance: (item: Item) => Numeric
  /** The most that all items together may take. */
  limit: () => Numeric
  /** False when a typed amount is cut to its item's balance alone, and not to the limit too. */
  limitsEntries?: boolean
  wording?: Partial<AllocationWording>
  /** What a card says of its item; `openItemRows()` unless given. */
  rows?: readonly DetailRow<Item>[]
  /** What a tap on those rows opens. */
  open?: (item: Item) => void
}

export interface ShownLine extends AllocationLine {
  balance: Money
  rows: ShownRow[]
  open?: () => void
}

/** What the page's components need of an allocation, whatever its items are. */
export interface AllocationView {
  wording: AllocationWording
  lines: Readonly<Ref<readonly ShownLine[]>>
  limit: Readonly<Ref<Money>>
  total: Readonly<Ref<Money>>
  count: Readonly<Ref<number>>
  enter(line: ShownLine, text: string): void
  /** Tidies an entry when its field is left: "12.50" becomes "12.5". */
  settle(line: ShownLine): void
  takeAll(line: ShownLine): void
  spread(total: Numeric): void
}

export interface Allocation<Item> extends AllocationView {
  /** Amounts of an earlier allocation come back by id and are not cut; `checks.lines` catches those that no longer fit. */
  fill(items: readonly Item[], earlier?: readonly { id: number; select_amount: Numeric }[]): void
  chosen(): Chosen<Item>[]
  /** In their usual order. */
  checks: Record<'entered' | 'lines' | 'withinLimit' | 'chosen', Check>
}

export function openItemRows<Item extends OpenItem>(subjectLabel = '关联科目:'): DetailRow<Item>[] {
  return [
    ['账单日期:', 'date', IF_FILLED],
    [subjectLabel, subjectOf, IF_FILLED],
    ['关联项目:', 'project_name', IF_FILLED],
    ['备注:', 'remark', { placeholder: '暂无备注' }],
  ]
}

export function useAllocation<Item extends OpenItem>(options: AllocationOptions<Item>): Allocation<Item> {
  const { rows, open, limitsEntries = true } = options
  const wording = { ...WRITE_OFF_WORDING, ...options.wording }
  const items = shallowRef<readonly { item: Item; line: ShownLine }[]>([])
  const lines = computed(() => items.value.map(({ line }) => line))
  const limit = computed(() => toMoney(options.limit()))
  const total = computed(() => allocatedTotal(lines.value))
  const count = computed(() => lines.value.filter(isAllocated).length)

  function lineOf(item: Item, amount: Numeric): ShownLine {
    return reactive({
      balance: toMoney(options.balance(item)),
      entry: String(m_formatDecimal(amount) ?? ''),
      rows: showRows(item, rows ?? openItemRows()),
      open: open && (() => open(item)),
    })
  }

  function lineFault() {
    const fault = findLineFault(lines.value)
    return fault && (fault.kind === 'negative' ? wording.negative : wording.overBalance(fault.position))
  }

  return {
    wording,
    lines,
    limit,
    total,
    count,
    fill(loaded, earlier = []) {
      const amounts = new Map(earlier.map((item) => [item.id, item.select_amount]))
      items.value = loaded.map((item) => ({ item, line: lineOf(item, amounts.get(item.id)) }))
    },
    enter(line, text) {
      line.entry = limitEntry(text, limitsEntries ? smallestOf(line.balance, limit.value) : line.balance)
    },
    settle(line) {
      line.entry = m_formatDecimal(line.entry)
    },
    takeAll(line) {
      line.entry = fullShare(line, lines.value, limit.value)
    },
    spread(amount) {
      const shares = spreadTotal(
        smallestOf(amount, limit.value),
        lines.value.map((line) => line.balance),
      )
      lines.value.forEach((line, at) => (line.entry = shares[at] ?? ''))
    },
    chosen: () =>
      items.value
        .filter(({ line }) => isAllocated(line))
        .map(({ item, line }) => ({ ...item, select_amount: toMoney(line.entry) })),
    checks: {
      entered: [() => decimal(total.value).lte(0), wording.nothingEntered],
      lines: lineFault,
      withinLimit: [() => decimal(total.value).gt(limit.value), wording.overLimit],
      chosen: [() => count.value === 0, wording.nothingChosen],
    },
  }
}
