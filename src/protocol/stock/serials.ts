/** Serial numbers: where each is, and how it got there. */
import { z } from 'zod'
import { GoodsServiceUrl, StockServiceUrl } from '@/domain/services'
import { SERIAL_STATUS, type SERIAL_STATUS_NAMES, type StockRelation } from '@/domain/stock'
import { declareActions, reply, type Declared } from '../declare'
import { blankable, date, id, json, oneOf, optionalId, paging, text } from '../fields'
import { serialCode, serialCodes } from './lines'

interface SerialGoods {
  serial_number: string
  product_id: number
  product_name: string
  spec_names: string
  unit: string
  warehouse_name: string
  add_time: string
}

export interface SerialRow extends SerialGoods {
  id: number
  status: (typeof SERIAL_STATUS_NAMES)[keyof typeof SERIAL_STATUS_NAMES]
  warehouse_id: number
}

export interface SerialFlowRow extends SerialGoods {
  op_type: '入库' | '出库'
  relation_type: StockRelation
  relation_type_cn: string
  /** Only of the book's own orders. */
  relation_id?: number
  trade_time: string
}

const search = { ...paging, keyword: text('关键词', 100), warehouse_id: optionalId('仓库') }

export const serialActions = declareActions(StockServiceUrl, {
  GetProductSNList: {
    request: z.object({
      ...search,
      product_id: optionalId('产品'),
      spec_ids: text('规格', 100),
      status: blankable(oneOf(Object.values(SERIAL_STATUS), '状态')),
      start_time: blankable(date('开始日期')),
      end_time: blankable(date('结束日期')),
    }),
    /** The two counts follow every filter but `status`. */
    reply: reply<{ ProductSNList: SerialRow[]; unused_count: number; used_count: number; RecordCount: number }>(),
  },
  SaveSerialNumber: {
    request: z.object({
      SerialNumberId: id('序列号'),
      product_id: optionalId('产品'),
      warehouse_id: optionalId('仓库'),
      serial_number: serialCode,
    }),
    reply: reply(),
  },
  GetProductSNFlow: { request: z.object(search), reply: reply<{ ProductSNFlow: SerialFlowRow[] }>() },
})

export const serialNoteActions = declareActions(GoodsServiceUrl, {
  SaveGoodsSN: {
    request: z.object({ warehouse_id: id('仓库'), sn_list: json(serialCodes, '序列号') }),
    reply: reply(),
  },
})

declare module '../declare' {
  interface StockService extends Declared<typeof serialActions> {}
  interface GoodsService extends Declared<typeof serialNoteActions> {}
}
