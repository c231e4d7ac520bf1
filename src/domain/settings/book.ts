/** The settings of a book, grouped as the settings pages edit them. The keys are the wire names. */
import { choice, FIRST, initialValues, OFF, ON, SECOND, type Chosen } from './choice'

/** "1" all, "2" only those that the employee is responsible for, "0" row hidden. */
const REIMBURSEMENT_ROW = choice(['1', '2', '0'], '1')

export const FORM_ROW_CHOICES = {
  is_payee_required: OFF,
  is_project_show: ON,
  is_project_required: OFF,
  is_department_show: ON,
  is_department_required: OFF,
  is_invoice_show: ON,
  is_invoice_required: OFF,
  is_sponsor_show: ON,
  is_sponsor_required: OFF,
  is_account_period_required: OFF,
  is_petty_cash_offset: OFF,
  is_invoice_no_required: OFF,
  is_reimbursement_payee_show: REIMBURSEMENT_ROW,
  is_reimbursement_project_show: REIMBURSEMENT_ROW,
  is_product_barcode_show: ON,
  is_product_barcode_required: OFF,
  is_product_sale_tax_rate_show: ON,
  is_product_sale_tax_rate_required: OFF,
  is_product_purchase_tax_rate_show: ON,
  is_product_purchase_tax_rate_required: OFF,
  is_product_sales_commission_amount_show: ON,
  is_product_sales_commission_amount_required: OFF,
  is_product_sales_commission_rate_show: ON,
  is_product_sales_commission_rate_required: OFF,
  is_product_technical_installation_fee_show: ON,
  is_product_technical_installation_fee_required: OFF,
  is_product_technical_installation_fee_rate_show: ON,
  is_product_technical_installation_fee_rate_required: OFF,
  is_product_technical_erector_show: ON,
  is_product_technical_erector_required: OFF,
  is_product_stock_forewarn_show: ON,
  is_product_stock_forewarn_required: OFF,
  is_show_quotation_self: OFF,
}

const YEAR_LENGTH = choice([2, 4], 2)
const COUNTER_LENGTH = choice([3, 4, 5, 6], 4)

/** A rule's three values stand for day, month and year. */
export const NUMBERING_CHOICES = {
  finance_voucher_rule: choice([1, 2, 3], 1),
  order_voucher_rule: choice([11, 12, 13], 11),
  finance_voucher_id_length: COUNTER_LENGTH,
  order_voucher_id_length: COUNTER_LENGTH,
  finance_voucher_year_length: YEAR_LENGTH,
  order_voucher_year_length: YEAR_LENGTH,
}

export const FINANCE_CHOICES = {
  amount_thounsand_symbol: OFF,
  receivable_payable_hide_zero: OFF,
  receivable_payable_balance_minus: ON,
  income_expenditure_offset_receivable_payable: OFF,
  project_include_inoutbound: OFF,
  /** 1 accrual basis, 2 cash basis. */
  profit_statistics_mode: FIRST,
  /** 1 by trade date, 2 by payment date. */
  project_detail_show_type: FIRST,
  amount_prefix_currency_symbol: OFF,
  /** 1: a bill that waits for its audit already counts in the balances. */
  to_audit_balance_counted: choice([0, 1], 0),
  is_duplicate_bill_judgment: OFF,
}

/** A field is 1 entry time or 2 bill date; a type is 1 newest first or 2 oldest first. */
export const SORT_CHOICES = {
  receivable_payable_sort_field: FIRST,
  receivable_payable_sort_type: FIRST,
  receivable_payable_cancellation_sort_field: SECOND,
  receivable_payable_cancellation_sort_type: SECOND,
}

/** 1 latest purchase price, 2 weighted average, 3 zero. */
const COST_TYPE = choice([1, 2, 3], 1)
const DECIMAL_PLACES = choice([2, 4, 6, 8, ''], 2)

export const STOCK_CHOICES = {
  is_text_order: OFF,
  order_mode: FIRST,
  purchase_order_mode: FIRST,
  product_selector_default_type: choice([1, 5], 1),
  select_product_show_zero: FIRST,
  select_product_repeat: SECOND,
  inventory_in_out: FIRST,
  product_sort_field: FIRST,
  product_sort_type: FIRST,
  sales_inventory_mode: FIRST,
  sales_minus: SECOND,
  sale_get_last_price: SECOND,
  purchase_inventory_mode: FIRST,
  purchased_sync_price: SECOND,
  is_sync_last_payee_employee: SECOND,
  profit_include_tax: FIRST,
  sales_order_cost_type: COST_TYPE,
  outbound_order_cost_type: COST_TYPE,
  minus_stock_is_stat: FIRST,
  is_remark_rich_text: OFF,
  is_enable_product_batch: OFF,
  serial_number_repeat_range: FIRST,
  commission_mode: FIRST,
  commission_settle_type: FIRST,
  commission_type: FIRST,
  commission_settle_type2: FIRST,
  product_decimal_point: DECIMAL_PLACES,
  product_quantity_decimal_point: DECIMAL_PLACES,
  /** 1 nearest, 2 up, 3 down. */
  product_decimal_point_type: choice([1, 2, 3, ''], 1),
}

export const BOOK_CHOICES = {
  ...FORM_ROW_CHOICES,
  ...NUMBERING_CHOICES,
  ...FINANCE_CHOICES,
  ...SORT_CHOICES,
  ...STOCK_CHOICES,
  is_multi_currency: OFF,
}

export interface SharedBook {
  id: number
  book_name: string
}

/** Unlike the other settings, these are a matter between two books, and each sees the same link from its side. */
export interface GoodsSharing {
  /** The books whose goods this one may use, and the default among them. */
  product_share_zt_list_1: SharedBook[]
  product_zt: number | ''
  /** The books that may use this one's goods. */
  product_share_zt_list_2: SharedBook[]
}

export interface BookSetting extends Chosen<typeof BOOK_CHOICES> {
  /** JSON text of the codes of the criteria by which two bills are duplicates. */
  duplicate_bill_judgment: string
  commission_amount: string
  commission_rate: string
  /** JSON text of the tiers, each a `price` and a `ratio`. */
  commission_rule: string
}

export const DEFAULT_BOOK_SETTING: BookSetting = {
  ...initialValues(BOOK_CHOICES),
  duplicate_bill_judgment: '[]',
  commission_amount: '0',
  commission_rate: '0',
  commission_rule: '[]',
}
