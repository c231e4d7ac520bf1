/** The lines of a form, and the ways in which they come, change and go. A line is never changed, only replaced. */
import { shallowRef, toValue, type MaybeRefOrGetter } from 'vue'
import { postHttp } from '@/app/core/http'
import { accepted } from '@/app/core/replies'
import { m_scanCode } from '@/app/core/scan-code'
import type { GoodsQuery } from '@/app/features/stock/goods-picker'
import { showToast, withLoading } from '@/app/platform/feedback'
import { preloadPages } from '@/app/platform/navigation'
import { firstProblem, type Check } from '@/app/ui/operation/checks'
import { usePicker } from '@/app/ui/picker/channel'
import { getGoodsKey, type KeyedGoods } from '@/domain/goods-choice'
import type { QuantityText } from '@/domain/quantity'
import { StockServiceUrl } from '@/domain/services'
import type { OfferRow } from '@/protocol/stock/goods-picker'
import { withPicked, type RepeatPolicy } from './repeats'

const LOOK_UP_FAILURE = '查询失败'

interface Adding<Line> {
  /** For the picker and for a scan. */
  query(): GoodsQuery
  /** What must be chosen first; the first that fails is toasted. */
  checks?: readonly Check[]
  /** Those of a scan, where they differ. */
  scanChecks?: readonly Check[]
  /** Scanned goods come without a quantity. */
  lineOf(goods: OfferRow, quantity: QuantityText | undefined): Line
  repeats: MaybeRefOrGetter<RepeatPolicy>
  /** Which of several lines a scan of their goods opens; the first by default. */
  rescanOpens?: 'first' | 'last'
}

/** The line that is open in the editor. */
export interface Editing<Line> {
  line: Line
  /** Also while the editor stays open. */
  save(line: Line): void
  /** Lines that cannot be added cannot be removed either. */
  remove: (() => void) | undefined
  closed(): void
}

/** Without `adding`, the lines are those that the form fills in. */
export function useGoodsLines<Line extends KeyedGoods>(adding?: Adding<Line>) {
  const openPicker = usePicker()
  const lines = shallowRef<readonly Line[]>([])
  const editing = shallowRef<Editing<Line> & { key: symbol }>()

  function replace(line: Line, ...replacement: Line[]) {
    lines.value = lines.value.flatMap((each) => (each === line ? replacement : [each]))
  }

  function edit(line: Line) {
    const key = Symbol()
    let current = line
    editing.value = {
      key,
      line,
      save(edited) {
        replace(current, edited)
        current = edited
      },
      remove: adding && (() => replace(current)),
      closed() {
        if (editing.value?.key === key) editing.value = undefined
      },
    }
  }

  if (adding) void preloadPages(['commonSelectGoods'])

  function passes(checks: readonly Check[] = []) {
    const problem = firstProblem(checks)
    if (problem) showToast(problem)
    return !problem
  }

  async function goSelectGoods() {
    if (!adding || !passes(adding.checks)) return
    const answer = await openPicker('commonSelectGoods', { returnType: 'goods_type', ...adding.query() })
    if (!answer) return
    const picked = answer.goods_list.map(({ select_num, ...goods }) => adding.lineOf(goods, select_num))
    lines.value = withPicked(lines.value, picked, toValue(adding.repeats))
  }

  async function scanAddGoods() {
    if (!adding || !passes(adding.scanChecks ?? adding.checks)) return
    const goods = await scanGoods(adding.query())
    if (!goods) return
    const held = lines.value.filter((line) => getGoodsKey(line) === getGoodsKey(goods))
    const line = held.at(adding.rescanOpens === 'last' ? -1 : 0) ?? adding.lineOf(goods, undefined)
    if (held.length === 0) lines.value = [...lines.value, line]
    edit(line)
  }

  return { lines, editing, canAdd: adding !== undefined, replace, edit, goSelectGoods, scanAddGoods }
}

async function scanGoods({ payee_id, warehouse_id }: GoodsQuery): Promise<OfferRow | undefined> {
  const bar_code = await m_scanCode()
  if (!bar_code) return undefined
  const fields = { bar_code, payee_id, warehouse_id, pageIndex: 1, pageSize: 1, is_recycle_bin: 0 }
  const reply = await accepted(
    withLoading(postHttp(StockServiceUrl, { action: 'SelectProductSpec', ...fields }), '查询中...'),
    {
      tell: (message) => showToast(message || LOOK_UP_FAILURE),
      offline: LOOK_UP_FAILURE,
    },
  )
  if (reply?.ProductList.length === 0) showToast('未查询到对应产品')
  return reply?.ProductList[0]
}

export type GoodsLineList<Line extends KeyedGoods> = ReturnType<typeof useGoodsLines<Line>>
