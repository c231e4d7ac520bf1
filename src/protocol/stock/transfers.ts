/** Moving goods from one warehouse to another. They leave, and arrive, with `StockInOut`. */
import { z } from 'zod'
import type { Money } from '@/domain/money'
import type { Price, QuantityText } from '@/domain/quantity'
import { StockServiceUrl } from '@/domain/services'
import type { ActionList } from '../company/audit'
import { declareActions, reply, type Declared } from '../declare'
import { id, optionalId, quantity, text, type FormValues } from '../fields'
import { postedLines } from './lines'
import { headFields, lineFields, searchFields, type HeadInfo, type HeadRow, type LineInfo } from './warehouse-documents'

export type TransferOperation = 'stock_out' | 'edit' | 'delete'

interface TransferFacts {
  order_no: string
  to_warehouse_id: number
  to_warehouse_name: string
  status_cn: string
  quantity: QuantityText
}

export interface TransferRow extends HeadRow, TransferFacts {}

/** Its quantities are in its own unit. Price and amount are blank for a role that is not sent purchase prices. */
export interface TransferLineInfo extends LineInfo {
  /** What has yet to leave. */
  balance: QuantityText
  /** What the source holds now. */
  stock_count: QuantityText
  purchase_price: Price
  amount: Money
}

export interface TransferInfo extends HeadInfo, TransferFacts {
  amount: Money
  action_list: ActionList<TransferOperation>
  product_list: TransferLineInfo[]
  sn_flow: { product_name: string; serial_number: string }[]
}

const transferLine = z.object({ ...lineFields, quantity: quantity('调拨数量') }, { error: '产品明细不正确' })

const transferForm = z.object({
  allocationId: optionalId('调拨单'),
  ...headFields('调拨人'),
  to_warehouse_id: id('调入仓库'),
  to_warehouse_name: text('仓库名称'),
  /** The totals are worked out afresh from the lines. */
  quantity: text('调拨数量'),
  amount: text('调拨金额'),
  product_data: postedLines(transferLine),
})
export type TransferForm = z.output<typeof transferForm>
export type TransferValues = FormValues<typeof transferForm.shape>

const named = { allocationId: id('调拨单') }

export const stockTransferActions = declareActions(StockServiceUrl, {
  GetAllocationList: {
    request: z.object({ ...searchFields, to_warehouse_id: optionalId('调入仓库') }),
    reply: reply<{ AllocationList: TransferRow[] }>(),
  },
  GetAllocationInfo: {
    /** The stock is always the source's, whichever warehouse is named. */
    request: z.object({ ...named, warehouse_id: optionalId('仓库') }),
    reply: reply<{ allocationInfo: TransferInfo }>(),
  },
  SaveAllocation: { request: transferForm, reply: reply<{ id: number }>() },
  DeleteAllocation: { request: z.object(named), reply: reply() },
})

declare module '../declare' {
  interface StockService extends Declared<typeof stockTransferActions> {}
}
