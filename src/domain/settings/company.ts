/** The company record, which also carries the book settings that the phone keeps as `erpSetInfo`. */
import { keysOf, pickKeys } from '../records'
import type { BookSetting } from './book'

export const ERP_BOOK_SETTINGS = [
  'order_mode',
  'sales_inventory_mode',
  'purchase_inventory_mode',
  'inventory_in_out',
  'sales_minus',
  'select_product_show_zero',
  'purchased_sync_price',
  'sale_get_last_price',
  'select_product_repeat',
  'product_selector_default_type',
  'profit_statistics_mode',
  'amount_thounsand_symbol',
  'receivable_payable_sort_field',
  'receivable_payable_sort_type',
  'receivable_payable_cancellation_sort_field',
  'receivable_payable_cancellation_sort_type',
  'product_decimal_point',
  'product_quantity_decimal_point',
  'product_decimal_point_type',
] as const satisfies (keyof BookSetting)[]

/** Kept with the others, but no page edits them. */
export const ERP_FIXED_SETTINGS = {
  is_user_hide_upgrade: 0,
  user_manage_mode: 1,
  is_sponsor_include_employee: 1,
  sales_contract_amount_type: 1,
  purchase_contract_amount_type: 1,
}

export type ErpSetInfo = Pick<BookSetting, (typeof ERP_BOOK_SETTINGS)[number]> & typeof ERP_FIXED_SETTINGS

export interface CompanyInfo extends ErpSetInfo {
  id: number
  company_name: string
  address: string
  link_man: string
  tel: string
  email: string
  invoice_title: string
  duty_paragraph: string
}

export function erpSetInfoOf(company: CompanyInfo): ErpSetInfo {
  return pickKeys(company, [...ERP_BOOK_SETTINGS, ...keysOf(ERP_FIXED_SETTINGS)])
}
