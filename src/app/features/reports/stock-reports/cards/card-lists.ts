/** The reports that list goods as cards: what each asks for, and what its totals and its cards say. */
import { shallowRef, type Ref } from 'vue'
import { figureIn, formatProductQty } from '@/app/core/formatters'
import { postHttp } from '@/app/core/http'
import { counterparty, employee, goodsClass, project, warehouse } from '@/app/features/tools/pickers'
import type { Choice } from '@/app/ui/controls/choice'
import type { Filter } from '@/app/ui/list/filter'
import { keyword } from '@/app/ui/list/filters'
import { reportDates } from '@/app/ui/list/period-filters'
import { useSearchList, type ListView } from '@/app/ui/list/use-search-list'
import { amountIn, type FigureCell } from '@/app/ui/report/figure'
import { StockServiceUrl } from '@/domain/services'
import { DIRECTION_NAMES, type Direction } from '@/domain/stock'
import { isBlankOrZero } from '@/domain/values'
import type { Reply } from '@/protocol/declare'
import type { Inbound, Outbound, RankedGoods, ReportedGoods, Turnover } from '@/protocol/reports/stock-reports'
import { withSummary } from '../summary'

export interface GoodsCard {
  name: string
  /** At the right of the name. */
  note?: string
  picture: string
  tags: string[]
  detail: string
  figures: FigureCell[]
}

export interface Sort<Field extends string = string> {
  sort_field: Field
  sort_type: 'desc' | 'asc'
}

interface CardList {
  list: ListView<GoodsCard>
  totals(): FigureCell[]
  /** A `line` of totals scrolls with the rows; the others stay in place. */
  look: 'cards' | 'centred' | 'line'
  /** Only a ranking has one. */
  sorting?: { keys: Choice<string>[]; sort: Ref<Sort> }
}

const orNone = (text: string) => (isBlankOrZero(text) ? '无' : text)

function cardOf(id: number, goods: ReportedGoods & { unit?: string }) {
  const unit = goods.unit === undefined ? [] : [`单位:${orNone(goods.unit)}`]
  const tags = [`ID:${id || '--'}`, `规格:${orNone(goods.spec_names)}`, ...unit]
  return { name: goods.product_name, picture: goods.main_img, tags }
}

/** The dates end the drawer and begin the summary, whose line the page draws itself. */
function searching<const Filters extends Filter[]>(dateLabel: string, ...filters: Filters) {
  const dates = reportDates(dateLabel)
  const summaryOrder = [dates, ...filters]
  return { filters: [...filters, dates], summaryOrder, joiner: '、', reset: 'ends', summarises: 'none' } as const
}

interface RankingWords<Field> {
  trade: string
  party: string
  date: string
  price: string
  keys: { label: string; value: Field; cell: Omit<FigureCell, 'value'> }[]
}

const SALES: RankingWords<'quantity' | 'amount' | 'profit'> = {
  trade: '销售',
  party: '来往单位',
  date: '订单日期',
  price: '平均单价:',
  keys: [
    { label: '销量', value: 'quantity', cell: { label: '销量:' } },
    { label: '销售额', value: 'amount', cell: { label: '销售额:', tone: 'primary' } },
    { label: '利润', value: 'profit', cell: { label: '按利润:', tone: 'success' } },
  ],
}

const PURCHASES: RankingWords<'quantity' | 'amount'> = {
  trade: '采购',
  party: '供应商',
  date: '采购日期',
  price: '平均采购价:',
  keys: [
    { label: '采购量', value: 'quantity', cell: { label: '采购量:' } },
    { label: '采购额', value: 'amount', cell: { label: '采购额:', tone: 'primary' } },
  ],
}

function useGoodsRanking<Field extends 'amount' | 'profit'>(
  { trade, party, date, price, keys }: RankingWords<Field | 'quantity'>,
  load: (fields: Sort<Field | 'quantity'>) => Promise<Reply<{ data: { summary: Turnover; list: RankedGoods[] } }>>,
): CardList {
  const sort: Ref<Sort<Field | 'quantity'>> = shallowRef({ sort_field: 'quantity', sort_type: 'desc' })
  const list = useSearchList({
    ...searching(date, keyword(), goodsClass(), counterparty({ label: party }), project(), employee()),
    paged: false,
    load: (fields) => load({ ...fields, ...sort.value }),
    rows: ({ data }) =>
      data.list.map((row) => ({
        ...cardOf(row.product_id, row),
        detail: price + row.avg_price,
        figures: keys.map(({ cell, value }) => ({
          ...cell,
          value: value === 'quantity' ? formatProductQty(row.quantity) : row[value],
        })),
      })),
    reloadWhen: sort,
  })
  const summary = () => withSummary(list.heldReply?.data)?.summary
  const totals = (): FigureCell[] => [
    { label: `${trade}金额`, value: amountIn(summary(), 'amount'), tone: 'primary' },
    { label: `${trade}数量`, value: formatProductQty(figureIn(summary(), 'quantity', '0')) },
  ]
  return { list, totals, look: 'cards', sorting: { keys, sort } }
}

function movedFigures(direction: Direction, word: string, moved?: Partial<Inbound & Outbound>): FigureCell[] {
  return [
    { label: `${word}数量:`, value: formatProductQty(figureIn(moved, `${direction}bound_num`, '0')) },
    { label: `${word}金额:`, value: amountIn(moved, `${direction}bound_amount`), tone: 'primary' },
  ]
}

function useMovementSummary(direction: Direction): CardList {
  const list = useSearchList({
    ...searching('订单日期', warehouse()),
    load: async (fields) =>
      direction === 'in'
        ? postHttp(StockServiceUrl, { action: 'GetInboundProductSummary', ...fields })
        : postHttp(StockServiceUrl, { action: 'GetOutboundProductSummary', ...fields }),
    rows: ({ data }) =>
      data.list.map((row) => ({
        ...cardOf(row.id, row),
        detail: `仓库:${row.warehouse_name}`,
        figures: movedFigures(direction, DIRECTION_NAMES[direction], row),
      })),
  })
  return {
    list,
    totals: () => movedFigures(direction, '', withSummary(list.heldReply?.data)?.summary),
    look: 'line',
  }
}

function useReturnList(): CardList {
  const list = useSearchList({
    ...searching('退货日期', keyword(), counterparty(), project()),
    load: (fields) => postHttp(StockServiceUrl, { action: 'GetSaleReturn', ...fields }),
    rows: ({ data }) =>
      data.list.map((row): GoodsCard => ({
        ...cardOf(row.product_id, row),
        note: row.return_date,
        detail: `订单编号:${row.order_no}`,
        figures: [
          { label: '退货数量:', value: formatProductQty(row.return_num) },
          { label: '退货单价:', value: row.return_price, tone: 'muted' },
          { label: '退货金额:', value: row.return_amount, tone: 'primary' },
        ],
      })),
  })
  const summary = () => withSummary(list.heldReply?.data)?.summary
  const totals = (): FigureCell[] => [
    { label: '退货数量', value: formatProductQty(figureIn(summary(), 'total_num', '0')) },
    { label: '退货金额', value: amountIn(summary(), 'return_amount'), tone: 'primary' },
  ]
  return { list, totals, look: 'centred' }
}

export const CARD_LISTS = {
  sales: () => useGoodsRanking(SALES, (fields) => postHttp(StockServiceUrl, { action: 'GetBestSeller', ...fields })),
  purchases: () =>
    useGoodsRanking(PURCHASES, (fields) => postHttp(StockServiceUrl, { action: 'GetPurchaseRank', ...fields })),
  inbound: () => useMovementSummary('in'),
  outbound: () => useMovementSummary('out'),
  returns: useReturnList,
}
