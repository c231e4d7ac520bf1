/** Every built page, feature by feature, with the query it opens on. */
import type { QueryInput } from '@/app/platform/address'
import type { PageName } from '@/app/platform/routes'
import { OFFSET_RECORDS } from '@/domain/bills'
import { M_ATTRIBUTE_TYPE, M_BAD_TYPE, M_CANCELLATION_TYPE, M_FLOW_TYPE, M_PRE_CATEGORY_TYPE } from '@/domain/codes'
import { DETAIL_TYPE } from '@/domain/drill-down'
import { toInvoiceDataType } from '@/domain/invoiced-bills'
import { DEMO_PHONES, type App } from '../support/index.ts'
import type { DemoRecords } from './demo-records.ts'

/** A page's query, or the way there for one that no address opens. */
export type Visit = QueryInput | ((app: App) => Promise<void>)

async function linkAnotherAccount(app: App) {
  await app.open('switchAccount')
  await app.tap('添加账户')
}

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

export function visitsOf(demo: DemoRecords): Partial<Record<PageName, Visit>> {
  const book = { selectBookId: demo.book.id, selectBookName: demo.book.name }
  const account = { paytype_id: demo.account.id, paytype_name: demo.account.name }
  const project = { project_id: demo.project.id, project_name: demo.project.name }
  const employee = { employee_id: demo.clerk.id, employee_name: demo.clerk.name }
  const customer = { customer_id: demo.customer.id, customer_name: demo.customer.name }
  const payee = { payee_id: demo.customer.id, payee_name: demo.customer.name }
  const ofCustomer = {
    detail_type: DETAIL_TYPE.Counterparty,
    detail_id: demo.customer.id,
    detail_name: demo.customer.name,
  }
  const creditNote = { ...payee, data_id: demo.creditNote.id, bill_amount: '-600.00' }
  const spending = { category_type: 'expendituretype' }
  const subject = { ...spending, category_id: demo.subSubject.id, category_name: demo.subSubject.name }
  const sales = { invoice_type: 1 }
  const receivables = { flow_type: M_FLOW_TYPE.Receivable }
  const advances = {
    pre_flow_type: M_FLOW_TYPE.PreReceivable,
    pre_category_type: M_PRE_CATEGORY_TYPE.Pre_Category_Goods,
  }
  const badDebts = { bad_type: M_BAD_TYPE.Receive_Bad }

  return {
    about: {},
    appVersionLog: {},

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

    registerProtocol: {},
    userPrivacy: {},
    commonProtocol: { call_alias: 'personProtocol' },

    fileManage: {},
    fileDownload: {},

    auditManage: {},
    toDoManage: {},
    toAuditManage: {},
    doneAuditManage: {},
    workerGroupManage: {},
    addWorkerGroup: { id: demo.auditGroup.id },
    auditSetManage: {},
    auditSetDetail: { workflow_type: M_FLOW_TYPE.Declare },
    auditProjectSetManage: { is_alone_setting: 1 },

    billDetail: demo.income,

    addIncomeBill: {},
    addSpendBill: {},
    addMultiIncomeBill: {},
    addDeclareMultiBill: {},
    incomeSpendDividePeriodDetail: apportionAnIncome,
    addMoreBill: {},
    addBillInvoice: {},

    bill: {},

    bookManage: {},
    addBook: {},
    copyBookManage: { copyBookId: demo.book.id, copyBookName: demo.book.name },
    clearModuleBookManage: book,
    clearSomeBookData: book,
    companyManage: {},

    commonClassifyManage: { category_type: 'customertype' },
    addCommonClassify: { category_type: 'customertype' },
    commonSelectCustomerClassify: { categoryType: 'customertype' },
    commonSelectShareholder: {},

    editCompanyInfo: {},

    customerManage: {},
    addCustomer: {},
    addCustomerAddresss: {},
    customerDetail: customer,
    customerMerge: customer,

    registerCompany: {},
    forgetPassword: {},
    changePassword: {},
    changeBindTel: {},
    cancellationAccount: {},

    currencyManage: {},
    commonSelectCurrency: {},
    addCurrency: {},

    attributeManage: {},
    aloneAttributeList: { channel_id: M_ATTRIBUTE_TYPE.Channel_Income },
    addAttribute: {},
    selectAttributeType: {},

    customerService: {},

    workerManage: {},
    workerListManage: {},
    addWorker: {},
    workerDetail: employee,
    resetWorkPassword: { ...employee, real_name: demo.clerk.name, mobile: DEMO_PHONES.clerk },
    departmentManage: {},
    addDepartment: {},

    chargesManage: {},
    addCharges: {},
    payTypeHandlingCharge: account,

    opinionManage: {},
    opinionDetail: { feedback_id: demo.feedback.id },
    addOpinion: {},

    helpManage: {},
    helpArticleManage: { id: 2, ids: '1,2,3', index: 1 },
    helpDocument: {},

    home: {},
    function: {},
    stock: {},
    erpManage: {},
    finance: {},
    financeManage: {},
    mine: {},
    homeFunctionManage: {},
    homeFunctionSelect: {},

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

    secureLoginManage: {},
    digitalPasswordLogin: { digital_type: 1 },
    fingerprintLogin: {},

    systemLogManage: {},

    login: linkAnotherAccount,

    noticeManage: {},
    noticeDetail: { messageId: demo.notice.id },

    me_center: {},
    editorCompanyName: {},
    switchAccount: {},

    pettyCashManage: {},
    pettyCashGroupManage: { detail_id: demo.clerk.id, detail_name: demo.clerk.name },
    addPettyCash: {},
    addApplyPettyCash: {},
    pettyCashDetail: demo.pettyCash,
    pettyCashUseDetail: demo.pettyCashUse,
    applyPettyCashDetail: demo.application,

    commonSelectPayType: {},
    commonSelectSigleBillClassify: { classify_type: 2 },
    commonSelectMultiBillClassify: { classify_type: 2 },
    commonSelectSponsor: {},
    commonSelectSponsorPetty: {},
    commonSelectCustomer: {},
    commonSelectProject: {},
    commonSelectDepartment: {},
    commonSelectRole: {},
    commonSelectMultiWorker: {},
    commonSelectMultiBook: {},
    commonSelectMultiWorkerGroup: {},
    commonSelectMultiCustomer: {},
    commonSelectMultiProject: {},
    commonSelectMultiDepartment: {},

    sponsorManage: {},

    projectManage: {},
    addProject: {},
    projectDetail: project,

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

    myRole: {},
    workerRoleManage: {},
    addWorkerRole: { role_id: demo.role.id },
    addSysWorkerRole: { role_id: demo.systemRole.id },

    pcLogin: {},

    closeAccountManage: {},

    systemManage: {},
    functionSetManage: {},
    toolsManage: {},
    defaultSetManage: {},
    functionDataSetManage: {},
    functionVoucherRuleSetManage: {},
    functionFinanceSetManage: {},
    functionSortSetManage: {},
    functionOverallSetManage: {},
    functionErpSetManage: {},

    customerStatisticalDetail: customer,
    projectStatisticalManage: project,
    customerFlowDetail: customer,
    projectFlowManage: project,

    billClassifyManage: spending,
    billSecondClassifyManage: { ...spending, parent_id: demo.subject.id, parent_name: demo.subject.name },
    addBillClassify: spending,
    billClassifyMerge: subject,
    billClassifyMove: subject,

    addTransferPayType: {},
    payTypeTransferManage: {},
    payTypeTransferDetail: demo.transfer,

    addPreReceivablePayCheck: { add_type: 'receive_debt' },
    addAccountBad: badDebts,
    addPettyCashCheck: {},
    checkPreReceivablePayBill: { ...payee, add_type: 'receive_debt' },
    checkHgBill: { payee_id: demo.hotel.id, payee_name: demo.hotel.name, check_type: 'prereceivable_hg_receivable' },
    checkaPettyCashBill: { ...employee, balance: '500.00' },
    checkMinusHGPreReceivablePayBill: { ...creditNote, add_type: M_CANCELLATION_TYPE.Receive_Debt },
  }
}
