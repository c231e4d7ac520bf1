/** What the user has set for printing. It belongs to the phone, like the printer, and so is kept in its storage. */
import { storage } from '@/app/platform/storage'
import { m_isEmptyValue } from '@/domain/values'

/** The parts that each template can print, with their names. On paper they keep this order. */
export const LABEL_PARTS = {
  productName: '产品名称',
  spec: '产品规格',
  unit: '产品单位',
  price: '产品价格',
  barcode: '条码',
}
export const ASSET_LABEL_PARTS = {
  name: '资产名称（必选）',
  no: '资产编号（必选）',
  qrcode: '二维码（编码资产编号）',
  user: '使用人',
  department: '使用部门',
  company: '公司名称',
}
export const RECEIPT_PARTS = {
  orderNo: '订单编号',
  orderDate: '订单日期',
  customer: '来往单位',
  productList: '产品明细',
  totalQty: '合计数量',
  totalAmount: '合计金额',
  remark: '备注',
  customerName: '客户名称',
  customerMobile: '客户电话',
  customerAddress: '配送地址',
  company: '公司名称',
  companyMobile: '联系电话',
}

type PrintMode = 'thermal' | 'label'
/** Sizes are in millimetres; `content` holds the keys of the parts that print. */
type LabelTemplate = { width: string; height: string; content: string[] }
export type ReceiptTemplate = { name: string; width: string; content: string[] }

interface Templates {
  blz_print_template_label: LabelTemplate
  blz_print_template_asset_label: LabelTemplate
  blz_print_template_thermal: ReceiptTemplate
}
export type TemplateKey = keyof Templates

declare module '@/app/platform/storage' {
  interface Stored extends Templates {
    blz_print_mode: PrintMode
  }
}

export const LABEL_MM = { width: 40, height: 30 }
export const PAPER_MM = 58

const LABEL_SIZE = { width: String(LABEL_MM.width), height: String(LABEL_MM.height) }

export const DEFAULT_TEMPLATES: Templates = {
  blz_print_template_label: { ...LABEL_SIZE, content: Object.keys(LABEL_PARTS) },
  blz_print_template_asset_label: { ...LABEL_SIZE, content: Object.keys(ASSET_LABEL_PARTS) },
  blz_print_template_thermal: { name: '销售单', width: String(PAPER_MM), content: Object.keys(RECEIPT_PARTS) },
}

export function getPrintMode(): PrintMode {
  return storage.get('blz_print_mode') === 'label' ? 'label' : 'thermal'
}

/** The stored template, with the default for each field that is missing or of the wrong shape. */
export function loadTemplate<Key extends TemplateKey>(key: Key): Templates[Key] {
  const template = structuredClone(DEFAULT_TEMPLATES[key])
  for (const [field, value] of Object.entries<unknown>(storage.get(key) ?? {})) {
    if (!Object.hasOwn(template, field)) continue
    if (field === 'content') template.content = Array.isArray(value) ? value.map(String) : template.content
    else if (typeof value !== 'object' && !m_isEmptyValue(value)) Object.assign(template, { [field]: String(value) })
  }
  return template
}

export const loadLabelTemplate = () => loadTemplate('blz_print_template_label')
export const loadAssetLabelTemplate = () => loadTemplate('blz_print_template_asset_label')

/** Any of the templates, as an editor and its preview see it. */
export type Draft = Partial<LabelTemplate & ReceiptTemplate> & { content: string[] }
