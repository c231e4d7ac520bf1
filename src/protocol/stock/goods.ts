/** The goods catalogue: products and services with their specs, units, prices and initial stock. */
import { z } from 'zod'
import { M_PRODUCT_TYPE } from '@/domain/codes'
import {
  MAX_SPEC_GROUPS,
  MAX_VARIANTS,
  MAX_VICE_UNITS,
  PRESET_NUMBERS,
  SALE_STATUS,
  STOCK_STATE,
  UNIT_SUFFIXES,
} from '@/domain/goods'
import type { PresetNumber, ProductType, SaleStatus, UnitSuffix } from '@/domain/goods'
import type { Price, QuantityText } from '@/domain/quantity'
import { StockServiceUrl } from '@/domain/services'
import { attachmentFields, type Attachment } from '../company/attachments'
import { declareActions, reply, type Declared, type ParsedRequestOf } from '../declare'
import {
  blankable,
  flag,
  id,
  json,
  longText,
  oneOf,
  optionalId,
  paging,
  percent,
  price,
  quantity,
  requiredText,
  richText,
  text,
  verbatim,
} from '../fields'
import { sortNumber } from '../master-data/records'
import { goodsLineFields, serialCodes, type LineGoods, type ViceUnitRow } from './lines'

const MAX_COMPONENTS = 200

type Bit = '0' | '1'

export interface SpecGroup {
  id: string
  name: string
  item: { id: string; parent_id: string; name: string }[]
}

/** The fields that a spec option has for each unit. A price that is blank, or withheld from the caller, is "". */
type UnitBlockField =
  | 'unit_id'
  | 'unit_name'
  | 'bar_code'
  | 'is_bar_code_auto'
  | 'sale_price'
  | 'sale_tax_rate'
  | 'purchase_price'
  | 'purchase_tax_rate'
  | `preset_price${PresetNumber}`

/** All four blocks, whether or not the vice units exist. */
export type UnitBlocks = Record<`${UnitBlockField}${UnitSuffix}`, string>

export interface WarehouseStock {
  warehouse_id: number
  warehouse_name: string
  stock_num: QuantityText
}

export interface InitialStock extends WarehouseStock {
  /** Of one main unit. */
  init_cost: Price
  serial_sn: string[]
}

/** One combination of specs. */
export type SpecOption = UnitBlocks & {
  id: string
  spec_ids: string
  spec_names: string
  /** A limit that is not set is "". */
  stock_config: { stock_min: QuantityText; stock_max: QuantityText }
  init_set_list: InitialStock[]
  warehouse_stock: WarehouseStock[]
  /** These three sum up the initial entries, if there are any. */
  stock_num?: QuantityText
  warehouse_id?: string
  warehouse_name?: string
}

/** A part of an assembly, at the catalogue's present prices. */
export interface ComponentRow extends LineGoods {
  sale_price: Price
  purchase_price: Price
  quantity: QuantityText
  amount: string
  remark: string
}

interface ProductHead {
  id: number
  product_type: ProductType
  product_name: string
  product_code: string
  unit: string
  spec_mode: Bit
  /** The name of a single spec; `spec_names` says the same. */
  spec: string
  spec_names: string
  status: SaleStatus
  stock_count: QuantityText
}

export interface ProductRow extends ProductHead {
  product_img: string
  status_cn: string
  /** Of the main unit: one price, or the lowest and the highest around a "~". */
  sale_price_range: string
  purchase_price_range: string
}

export interface ProductInfo extends ProductHead {
  /** The path of its class, from the top level down. */
  category_id: number[]
  category_name: string
  category_name2: string
  category_name3: string
  /** 0 for a service without a unit. */
  unit_id: number
  allow_decimal: Bit
  is_multi_unit: Bit
  vice_unit_list: ViceUnitRow[]
  main_img: string
  payee_id: number | ''
  payee_name: string
  sort_id: number
  remark: string
  is_serial_number: Bit
  is_recycle_bin: Bit
  open_stock_forewarn: Bit
  spec_list: SpecGroup[]
  spec_options: SpecOption[]
  product_list: ComponentRow[]
  description: string
  attach_list: Attachment[]
  last_modify_time: string
  /** Which of the five preset prices applies to the counterparty asked about; "0" for none. */
  sale_price_type: string
}

function listOf<Entry>(entry: z.ZodType<Entry>, label: string, max: number) {
  return z.array(entry, { error: `${label}不正确` }).max(max, `${label}不能超过${max}个`)
}

/** JSON text of a list; absent or blank gives none. */
function postedList<Entry>(entry: z.ZodType<Entry>, label: string, max: number) {
  return blankable(json(listOf(entry, label, max), label)).transform((list) => list ?? [])
}

const viceUnit = z.object({
  name: requiredText('副单位'),
  ratio: quantity('换算倍数').refine((ratio) => ratio.gt(0), '换算倍数必须大于0'),
  is_default: flag(),
})

const specItem = z.object({ id: optionalId('规格项'), name: text('规格项名称', 100) })
const specGroup = z.object({
  id: optionalId('规格'),
  name: text('规格名称', 100),
  item: listOf(specItem, '规格项', MAX_VARIANTS),
})

const unitBlock = z.object({
  barcode: text('产品条码', 100),
  isBarcodeAuto: blankable(oneOf([0, 1])).transform((bit) => bit !== 0),
  salePrice: blankable(price('产品售价')),
  saleTaxRate: blankable(percent('销售税率')),
  purchasePrice: blankable(price('采购价格')),
  purchaseTaxRate: blankable(percent('采购税率')),
  presetPrices: z.array(blankable(price('预设价'))),
})

const initialEntry = z.object({
  warehouse_id: id('初始仓库'),
  stock_num: quantity('库存数量'),
  init_cost: blankable(price('初始成本')),
  serial_sn: serialCodes,
})

/** Gathers an option's suffixed fields into one block for each unit. */
function withBlocks(option: Record<string, unknown>): unknown {
  const blocks = UNIT_SUFFIXES.map((suffix) => {
    const field = (name: UnitBlockField) => option[name + suffix]
    return {
      barcode: field('bar_code'),
      isBarcodeAuto: field('is_bar_code_auto'),
      salePrice: field('sale_price'),
      saleTaxRate: field('sale_tax_rate'),
      purchasePrice: field('purchase_price'),
      purchaseTaxRate: field('purchase_tax_rate'),
      presetPrices: PRESET_NUMBERS.map((number) => field(`preset_price${number}`)),
    }
  })
  return { ...option, blocks }
}

export const postedOption = z
  .looseObject({}, { error: '规格不正确' })
  .transform(withBlocks)
  .pipe(
    z.object({
      id: optionalId('规格'),
      spec_ids: text('规格', 100),
      spec_names: text('规格名称', 201),
      blocks: z.array(unitBlock),
      stock_config: z
        .object({ stock_min: blankable(quantity('最低库存')), stock_max: blankable(quantity('最高库存')) })
        .nullish(),
      init_set_list: listOf(initialEntry, '初始库存', MAX_VARIANTS).optional(),
    }),
  )

const component = z.object({
  ...goodsLineFields,
  quantity: quantity('组装数量').refine((count) => count.gt(0), '请填写组装数量'),
  remark: text('备注'),
})

const productType = () => oneOf(Object.values(M_PRODUCT_TYPE), '产品类型')
const saleStatus = () => oneOf(Object.values(SALE_STATUS), '状态')
const oneProduct = z.object({ productId: id('产品') })

export const goodsActions = declareActions(StockServiceUrl, {
  GetProductList: {
    request: z.object({
      ...paging,
      product_type: blankable(productType()),
      is_recycle_bin: flag(),
      category_id: optionalId('分类'),
      keyword: text('关键词', 100),
      stock_state: blankable(oneOf(Object.values(STOCK_STATE), '库存状态')),
      status: blankable(saleStatus()),
    }),
    reply: reply<{ ProductList: ProductRow[]; RecordCount: number; total_stock_count: QuantityText }>(),
  },
  GetProductInfo: {
    request: oneProduct.extend({ payee_id: optionalId('来往单位') }),
    reply: reply<{ ProductInfo: ProductInfo }>(),
  },
  SaveProduct: {
    request: z.object({
      productId: optionalId('产品'),
      product_type: productType(),
      product_name: requiredText('产品名称'),
      product_code: text('产品货号', 100),
      /** The path of its class, of which the last counts. */
      category_id: postedList(id('产品分类'), '产品分类', 3),
      unit_id: optionalId('产品单位'),
      unit: text('产品单位', 100),
      is_multi_unit: flag(),
      vice_unit_list: postedList(viceUnit, '副单位', MAX_VICE_UNITS),
      main_img: text('产品主图'),
      payee_id: optionalId('默认供应商'),
      payee_name: text('默认供应商'),
      sort_id: sortNumber(),
      status: blankable(saleStatus()),
      remark: longText(),
      is_serial_number: flag(),
      product_list: postedList(component, '组装产品', MAX_COMPONENTS),
      spec_mode: flag('规格模式'),
      spec_list: postedList(specGroup, '规格组', MAX_SPEC_GROUPS),
      spec_options: postedList(postedOption, '规格', MAX_VARIANTS),
      open_stock_forewarn: flag(),
      /** Repeats the limits that the options carry in their `stock_config`. */
      stock_warning_list: verbatim('库存预警', 200_000).optional(),
      description: richText('产品描述'),
      ...attachmentFields,
    }),
    reply: reply<{ productId: number }>(),
  },
  UpdateProductStatus: { request: oneProduct.extend({ status: saleStatus() }), reply: reply() },
  DeleteProduct: { request: oneProduct, reply: reply() },
  RecoveryProduct: { request: oneProduct, reply: reply() },
  DeleteProductEntirely: { request: oneProduct, reply: reply() },
})

export type ProductForm = ParsedRequestOf<typeof goodsActions.SaveProduct>
export type PostedOption = z.output<typeof postedOption>

declare module '../declare' {
  interface StockService extends Declared<typeof goodsActions> {}
}
