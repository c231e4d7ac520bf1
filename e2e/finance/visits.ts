import { OFFSET_RECORDS } from '@/domain/bills'
import { M_BAD_TYPE, M_CANCELLATION_TYPE, M_FLOW_TYPE, M_PRE_CATEGORY_TYPE } from '@/domain/codes'
import { DETAIL_TYPE } from '@/domain/drill-down'
import { toInvoiceDataType } from '@/domain/invoiced-bills'
import { visits } from '../every-page/visits.ts'
import type { App } from '../support/index.ts'

async function apportionAnIncome(app: App) {
  await app.open('addIncomeBill')
  await app.tap('分摊记账')
  await app.fill('分摊总额:', '100')
  await app.fill('分摊期数', '3')
  await app.tap('开始日期')
  await app.tap('确定')
  await app.pick('支付账户', '现金')
  await app.pick('收入科目', '利息收入')
  await app.tap('下一步')
}

export default visits((demo) => {
  const account = { paytype_id: demo.account.id, paytype_name: demo.account.name }
  const employee = { employee_id: demo.clerk.id, employee_name: demo.clerk.name }
  const payee = { payee_id: demo.customer.id, payee_name: demo.customer.name }
  const ofCustomer = {
    detail_type: DETAIL_TYPE.Counterparty,
    detail_id: demo.customer.id,
    detail_name: demo.customer.name,
  }
  const creditNote = { ...payee, data_id: demo.creditNote.id, bill_amount: '-600.00' }
  const sales = { invoice_type: 1 }
  const receivables = { flow_type: M_FLOW_TYPE.Receivable }
  const advances = {
    pre_flow_type: M_FLOW_TYPE.PreReceivable,
    pre_category_type: M_PRE_CATEGORY_TYPE.Pre_Category_Goods,
  }
  const badDebts = { bad_type: M_BAD_TYPE.Receive_Bad }

  return {
    payTypeManage: {},
    payTypeFlowManage: account,
    payTypeInitialBalance: { ...account, id: demo.account.id },
    payTypeInitialDetail: demo.initialBalance,
    balanceChangeManage: {},
    addPayType: {},

    addPreReceivablePay: { add_type: 'pre_receive' },
    preReceivePayDetail: { ...advances, ...demo.advance },
    preReceivePayUseDetail: { ...advances, ...demo.advanceUse },
    preReceivablePayManage: advances,
    preReceivablePayGroupManage: { ...advances, ...ofCustomer, detail_id: demo.hotel.id, detail_name: demo.hotel.name },
    accountBadManage: badDebts,
    preReceivablePayRefundManage: advances,
    hgBillRecordManage: {},
    hgBillRecordList: OFFSET_RECORDS.advanceAndReceivable,

    billDetail: demo.income,

    addIncomeBill: {},
    addSpendBill: {},
    addMultiIncomeBill: {},
    addDeclareMultiBill: {},
    incomeSpendDividePeriodDetail: apportionAnIncome,
    addMoreBill: {},
    addBillInvoice: {},

    bill: {},

    chargesManage: {},
    addCharges: {},
    payTypeHandlingCharge: account,

    investmentManage: {},
    addInvestment: {},
    addBonus: {},
    investmentDetail: demo.investment,

    invoiceManage: {},
    invoiceSalesManage: sales,
    invoiceGroupSalesManage: { ...sales, ...ofCustomer },
    invoiceNoOpenManage: sales,
    addInvoiceSales: sales,
    addPreInvoiceSales: sales,
    addCheckPreInvoice: { ...sales, invoiceId: demo.preInvoice.id },
    commonSelectInvoiceCustomer: sales,
    checkInvoiceBill: { ...sales, ...payee },
    invoiceMinusHGCancellation: { ...sales, ...creditNote, data_type: toInvoiceDataType(M_FLOW_TYPE.Receivable) },
    invoiceDetail: { invoiceId: demo.invoice.id },

    pettyCashManage: {},
    pettyCashGroupManage: { detail_id: demo.clerk.id, detail_name: demo.clerk.name },
    addPettyCash: {},
    addApplyPettyCash: {},
    pettyCashDetail: demo.pettyCash,
    pettyCashUseDetail: demo.pettyCashUse,
    applyPettyCashDetail: demo.application,

    receivablePayManage: receivables,
    receivablePaysummary: receivables,
    receivablePayGroupManage: { ...receivables, ...ofCustomer },
    receivablePayGroupCustomerDetail: { ...receivables, ...ofCustomer },
    receivablePayableChangeManage: receivables,
    expireReceivablePayableManage: receivables,
    addReceivablePayBill: receivables,
    receivePayDetail: demo.receivable,
    badBillDetail: demo.badDebt,

    billRecycleManage: {},

    declareManage: {},
    declareDetailList: employee,
    addDeclare: {},
    declareDetail: demo.claim,

    addTransferPayType: {},
    payTypeTransferManage: {},
    payTypeTransferDetail: demo.transfer,

    addPreReceivablePayCheck: { add_type: 'receive_debt' },
    addAccountBad: badDebts,
    addPettyCashCheck: {},
    checkPreReceivablePayBill: { ...payee, add_type: 'receive_debt' },
    checkHgBill: { payee_id: demo.hotel.id, payee_name: demo.hotel.name, check_type: 'prereceivable_hg_receivable' },
    checkaPettyCashBill: employee,
    checkMinusHGPreReceivablePayBill: { ...creditNote, add_type: M_CANCELLATION_TYPE.Receive_Debt },
  }
})
