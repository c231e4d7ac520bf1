/** Custom fields: a book's own fields on the forms. Each kind of form is a channel, and a field may be on many. */
import { M_ATTRIBUTE_TYPE as CHANNEL, type AttributeChannel } from './codes'
import type { OrderType } from './orders'

export const CONTROL_TYPES = ['single-text', 'select'] as const
export type ControlType = (typeof CONTROL_TYPES)[number]

/** The modules that can use a field, in the editor's order, each with its flag in a field's definition. */
export const CUSTOM_FIELD_MODULES = [
  { label: '收入', channel: CHANNEL.Channel_Income, flag: 'show_in_income' },
  { label: '支出', channel: CHANNEL.Channel_Expenditure, flag: 'show_in_expenditure' },
  { label: '报销', channel: CHANNEL.Channel_Reimbursement, flag: 'show_in_reimbursement' },
  { label: '应收款', channel: CHANNEL.Channel_Receivable, flag: 'show_in_receivable' },
  { label: '应付款', channel: CHANNEL.Channel_Payable, flag: 'show_in_payable' },
  { label: '预收货款', channel: CHANNEL.Channel_PreReceivable, flag: 'show_in_prereceivable5' },
  { label: '预付款', channel: CHANNEL.Channel_PrePayable, flag: 'show_in_prepayable5' },
  { label: '预收押金', channel: CHANNEL.Channel_PreReceivable_Yajin, flag: 'show_in_prereceivable3' },
  { label: '预付押金', channel: CHANNEL.Channel_PrePayable_Yajin, flag: 'show_in_prepayable3' },
  { label: '预收借款', channel: CHANNEL.Channel_PreReceivable_Jiekuan, flag: 'show_in_prereceivable1' },
  { label: '预付借款', channel: CHANNEL.Channel_PrePayable_Jiekuan, flag: 'show_in_prepayable1' },
  { label: '投资', channel: CHANNEL.Channel_Investment, flag: 'show_in_investment' },
  { label: '分红', channel: CHANNEL.Channel_Bonus, flag: 'show_in_bonus' },
  { label: '备用金', channel: CHANNEL.Channel_Loan, flag: 'show_in_loan' },
  { label: '项目', channel: CHANNEL.Channel_Project, flag: 'show_in_project' },
  { label: '销售单', channel: CHANNEL.Channel_Sales, flag: 'show_in_sales' },
  { label: '采购单', channel: CHANNEL.Channel_Purchase, flag: 'show_in_purchase' },
  { label: '产品', channel: CHANNEL.Channel_Product, flag: 'show_in_product' },
  { label: '其它入库', channel: CHANNEL.Channel_In_Order, flag: 'show_in_inbound' },
  { label: '其它出库', channel: CHANNEL.Channel_Out_Order, flag: 'show_in_outbound' },
  { label: '合同', channel: CHANNEL.Channel_Contract, flag: 'show_in_contract' },
  { label: '发票', channel: CHANNEL.Channel_Invoice, flag: 'show_in_invoice' },
] as const

export type ModuleFlag = (typeof CUSTOM_FIELD_MODULES)[number]['flag']

/** A record with one entry for each module's flag. */
export function byModuleFlag<Value>(valueOf: (channel: AttributeChannel) => Value): Record<ModuleFlag, Value>
export function byModuleFlag<Value>(valueOf: (channel: AttributeChannel) => Value): Record<string, Value> {
  return Object.fromEntries(CUSTOM_FIELD_MODULES.map(({ flag, channel }) => [flag, valueOf(channel)]))
}

/** An other inbound or outbound order has the fields of its side's orders, and these besides. */
export const OWN_ORDER_CHANNELS: Partial<Record<OrderType, AttributeChannel>> = {
  otherIn: CHANNEL.Channel_In_Order,
  otherOut: CHANNEL.Channel_Out_Order,
}

/** Values of a list's channel filter that stand for several channels. */
export const CHANNEL_FILTER = { AdvanceReceipts: 3, AdvancePayments: 4, All: 99 } as const

/** The request field that carries a custom field's value. No other request field is named like this. */
export type CustomFieldName = `attr_${number}`

export function customFieldName(fieldId: number): CustomFieldName {
  return `attr_${fieldId}`
}
