/** One record of each kind from the demo company, for the pages that open on a record. */
import { M_FLOW_TYPE, M_PRE_CATEGORY_TYPE, M_PRERECEIVE_CATEGORY_TYPE, type FlowType } from '@/domain/codes'
import { firstRow } from '../support/database.ts'
import type { RunningServer } from '../support/server.ts'

export function demoRecords(server: RunningServer) {
  const first = (table: string, condition = 'true') =>
    firstRow<{ id: number; name?: string }>(server, `select * from ${table} where ${condition} order by id`)

  function bill(flow_type: FlowType, condition = 'true') {
    return { id: first('bills', `flow_type = ${flow_type} and deleted_at is null and ${condition}`).id, flow_type }
  }

  return {
    first,
    book: first('books'),
    account: first('accounts', `name = '工商银行'`),
    customer: first('counterparties', `name = '上海澄心食品有限公司'`),
    hotel: first('counterparties', `name = '杭州云栖酒店'`),
    project: first('projects', `name = '企业团购'`),
    subject: first('categories', `name = '办公费用'`),
    subSubject: first('categories', `name = '办公用品'`),
    clerk: first('employees', `name = '周小川'`),
    role: first('roles', `name = '会计'`),
    systemRole: first('roles', 'is_system'),
    auditGroup: first('audit_groups'),
    feedback: first('feedback'),
    notice: first('notices', 'user_id = (select min(owner_id) from companies)'),
    invoice: first('invoices'),
    preInvoice: first('invoices', 'covered < amount'),
    income: bill(M_FLOW_TYPE.Income),
    expenditure: bill(M_FLOW_TYPE.Expenditure),
    receivable: bill(M_FLOW_TYPE.Receivable, 'balance between 1 and amount - 1'),
    creditNote: bill(M_FLOW_TYPE.Receivable, 'amount = -60000'),
    badDebt: bill(M_FLOW_TYPE.BadBill),
    advance: bill(M_FLOW_TYPE.PreReceivable, `category = ${M_PRE_CATEGORY_TYPE.Pre_Category_Goods}`),
    advanceUse: bill(M_FLOW_TYPE.PreReceivable, `category = ${M_PRERECEIVE_CATEGORY_TYPE.Pre_Receive_Consume}`),
    claim: bill(M_FLOW_TYPE.Declare),
    pettyCash: bill(M_FLOW_TYPE.PettyCash, 'item_kind is not null'),
    pettyCashUse: bill(M_FLOW_TYPE.PettyCash, 'item_kind is null'),
    application: bill(M_FLOW_TYPE.ApplyPettyCash),
    investment: bill(M_FLOW_TYPE.Investment),
    transfer: bill(M_FLOW_TYPE.TransferOut),
    initialBalance: bill(M_FLOW_TYPE.BalanceInit),
  }
}

export type DemoRecords = ReturnType<typeof demoRecords>
