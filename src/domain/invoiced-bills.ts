/** Invoicing numbers the four kinds of bill that take invoices in its own way. Any other number stands for itself. */
import { M_FLOW_TYPE } from './codes'

const KINDS = [
  { dataType: 1, flowType: M_FLOW_TYPE.Income },
  { dataType: 2, flowType: M_FLOW_TYPE.Receivable },
  { dataType: 3, flowType: M_FLOW_TYPE.Expenditure },
  { dataType: 4, flowType: M_FLOW_TYPE.Payable },
]

export const INVOICE_TYPE = { Sales: 1, Purchase: 2 } as const

export function toInvoiceDataType(flowType: number): number {
  return KINDS.find((kind) => kind.flowType === flowType)?.dataType ?? flowType
}

export function fromInvoiceDataType(dataType: number): number {
  return KINDS.find((kind) => kind.dataType === dataType)?.flowType ?? dataType
}

export function invoiceTypeOf(flowType: number) {
  const buys = flowType === M_FLOW_TYPE.Expenditure || flowType === M_FLOW_TYPE.Payable
  return buys ? INVOICE_TYPE.Purchase : INVOICE_TYPE.Sales
}
