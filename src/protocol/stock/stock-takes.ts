/** Counting a warehouse. A count changes the stock only when it is posted. */
import { z } from 'zod'
import type { QuantityText } from '@/domain/quantity'
import { StockServiceUrl } from '@/domain/services'
import { STOCK_TAKE_STATUS, type StockTakeStatus } from '@/domain/stock'
import type { ActionList } from '../company/audit'
import { declareActions, reply, type Declared } from '../declare'
import { blankable, decimalText, id, json, oneOf, optionalId, quantity, type FormValues } from '../fields'
import { MAX_LINES, postedLines, serialCodes, withinSerialLimit } from './lines'
import { headFields, lineFields, searchFields, type HeadInfo, type HeadRow, type LineInfo } from './warehouse-documents'

export type StockTakeOperation = 'posting' | 'revoke_posting' | 'edit' | 'delete'

interface StockTakeFacts {
  status: StockTakeStatus
  /** In a list the book total, in a detail the counted total. A line that was not counted is in neither. */
  quantity: QuantityText
  profit_quantity: QuantityText
  loss_quantity: QuantityText
}

export interface StockTakeRow extends HeadRow, StockTakeFacts {}

/** Its `quantity` is the book's. All are in the line's own unit. */
export interface StockTakeLineInfo extends LineInfo {
  /** Empty when it was not counted. */
  actual_quantity: QuantityText
  profit_loss_quantity: string
  /** Those that were found. */
  serial_sn: string[]
}

export interface StockTakeInfo extends HeadInfo, StockTakeFacts {
  action_list: ActionList<StockTakeOperation>
  product_list: StockTakeLineInfo[]
}

const countedLine = z.object(
  {
    ...lineFields,
    /** The book's quantity, and when `SelectProductSpec` read it. Without them, the save reads it anew. */
    quantity: blankable(decimalText('账面数量')),
    stock_as_of: optionalId('账面时间'),
    actual_quantity: blankable(quantity('实盘数量')),
    /** Only tells what an empty count means: with no difference the line was not counted, with one none was found. */
    profit_loss_quantity: blankable(decimalText('盈亏数量')),
    serial_sn: serialCodes,
  },
  { error: '产品明细不正确' },
)

const stockTakeForm = z.object({
  checkId: optionalId('盘点单'),
  ...headFields('盘点人'),
  product_data: postedLines(countedLine).superRefine(withinSerialLimit),
})
export type StockTakeForm = z.output<typeof stockTakeForm>
export type StockTakeValues = FormValues<typeof stockTakeForm.shape>

/** The serial numbers that were found, in place of those that the line has stored. */
const foundSerials = z.object(
  { id: id('明细编号'), serial_sn: json(serialCodes, '序列号').optional() },
  { error: '产品明细不正确' },
)
export type FoundSerials = z.output<typeof foundSerials>

const postedFinds = z
  .array(foundSerials, { error: '产品明细不正确' })
  .max(MAX_LINES, `产品明细不能超过${MAX_LINES}行`)
  .superRefine((lines, context) =>
    withinSerialLimit(
      lines.map(({ serial_sn = [] }) => ({ serial_sn })),
      context,
    ),
  )

const named = { checkId: id('盘点单') }

export const stockTakeActions = declareActions(StockServiceUrl, {
  GetCheckList: {
    request: z.object({
      ...searchFields,
      status: blankable(oneOf(Object.values(STOCK_TAKE_STATUS), '盘点状态')),
      /** Newest first by the time of entry, the date or the last change. */
      sort_order: blankable(oneOf([1, 2, 3], '排序方式')),
    }),
    reply: reply<{ CheckList: StockTakeRow[] }>(),
  },
  GetCheckInfo: { request: z.object(named), reply: reply<{ checkInfo: StockTakeInfo }>() },
  SaveCheck: { request: stockTakeForm, reply: reply<{ id: number }>() },
  CheckPosting: { request: z.object({ ...named, product_list: json(postedFinds, '产品明细') }), reply: reply() },
  RevokePosting: { request: z.object(named), reply: reply() },
  DeleteCheck: { request: z.object(named), reply: reply() },
})

declare module '../declare' {
  interface StockService extends Declared<typeof stockTakeActions> {}
}
