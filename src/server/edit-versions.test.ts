/** Two forms open one record at the same time, for every kind of record that the demo has saved. */
import { assert, beforeAll, expect, test } from 'vitest'
import {
  AssetServiceUrl,
  CustomerServiceUrl,
  CustomOrderServiceUrl,
  EmployeeServiceUrl,
  FinanceServiceUrl,
  InvoiceServiceUrl,
  ProjectServiceUrl,
  ReportServiceUrl,
  StockServiceUrl,
  UserServiceUrl,
  WorkflowServiceUrl,
} from '@/domain/services'
import type { EditVersion } from '@/domain/edit-version'
import type { Reply } from '@/protocol/declare'
import type { Form } from './demo/client'
import { playDemo } from './demo/company'
import { useTestServer } from './testing'

const DONE = '操作成功'
const STALE = '该记录已被修改，请重新打开后再编辑'

const server = useTestServer()
const saved: { service: string; form: Form; reply: Reply }[] = []

beforeAll(async () => {
  await playDemo({
    ...server,
    async send(service, form, requestId) {
      const reply = await server.send(service, form, requestId)
      if (reply.ReturnValue === 'true') saved.unshift({ service, form, reply })
      return reply
    },
  })
})

interface Kind {
  service: string
  load: string
  /** The field that names the record, in the load and in the save. */
  id: string | [load: string, save: string]
  /** A text field that its form posts. */
  text?: string
  /** In place of what the demo posted for a new record. */
  edited?: Form
}

const BILL: Kind = { service: FinanceServiceUrl, load: 'GetBillInfo', id: 'bill_id' }
const STOCK = { service: StockServiceUrl }
const TEMPLATE = { id: 'module_id', text: 'module_name', edited: { field_list: '[]' } }

const KINDS: Record<string, Kind> = {
  SaveIncome: BILL,
  SaveExpenditure: BILL,
  SaveReceivable: BILL,
  SavePayable: BILL,
  SavePreReceivable: BILL,
  SavePrePayable: BILL,
  SavePettyCash: BILL,
  SaveInvestment: BILL,
  SavePayTypeTransfer: { ...BILL, id: ['bill_id', 'transfer_id'] },
  SaveFundApply: { service: FinanceServiceUrl, load: 'GetFundApplyInfo', id: 'applyId' },
  SaveReimbursement: { service: FinanceServiceUrl, load: 'GetReimbursementInfo', id: 'reimbursementId' },
  SaveInvoice: { service: InvoiceServiceUrl, load: 'GetInvoiceInfo', id: 'invoiceId' },
  SaveSales: { ...STOCK, load: 'GetSalesInfo', id: 'salesId' },
  SavePurchase: { ...STOCK, load: 'GetPurchaseInfo', id: 'purchaseId' },
  SaveInbound: { ...STOCK, load: 'GetInboundInfo', id: 'inboundId' },
  SaveCheck: { ...STOCK, load: 'GetCheckInfo', id: 'checkId' },
  SaveAllocation: { ...STOCK, load: 'GetAllocationInfo', id: 'allocationId' },
  SaveProduct: { ...STOCK, load: 'GetProductInfo', id: 'productId' },
  SaveOrder: { service: CustomOrderServiceUrl, load: 'GetOrderInfo', id: 'id' },
  SaveSalesCommission: { ...STOCK, load: 'GetSalesProfitInfo', id: 'salesId' },
  SaveProductTemplate: {
    service: CustomOrderServiceUrl,
    load: 'GetProductTemplateInfo',
    id: 'id',
    text: 'product_template_name',
  },
  SaveAsset: { service: AssetServiceUrl, load: 'GetAssetInfo', id: 'assetId' },
  SaveCurrency: { service: FinanceServiceUrl, load: 'GetCurrencyInfo', id: 'currency_id', text: 'currency_short' },
  SavePayTypeCharge: {
    service: FinanceServiceUrl,
    load: 'GetPayTypeChargeInfo',
    id: 'charge_id',
    text: 'charge_name',
  },
  SaveCustomer: { service: CustomerServiceUrl, load: 'GetCustomerInfo', id: 'customerId' },
  SaveProject: { service: ProjectServiceUrl, load: 'GetProjectInfo', id: 'projectId' },
  SaveEmployee: { service: EmployeeServiceUrl, load: 'GetEmployeeInfo', id: 'employeeId' },
  SaveRole: { service: UserServiceUrl, load: 'GetRoleInfo', id: 'role_id', text: 'role_name' },
  SaveAuditUserGroup: { service: UserServiceUrl, load: 'GetAuditUserGroupInfo', id: 'group_id', text: 'group_name' },
  SaveWorkflowModule: { service: WorkflowServiceUrl, load: 'GetWorkflowModuleInfo', ...TEMPLATE },
  SaveReportModule: { service: ReportServiceUrl, load: 'GetReportModuleInfo', ...TEMPLATE },
}

/** A save answers with the record's id, or with several. */
const idIn = (reply: Reply) => /\d+/.exec(JSON.stringify(reply))?.[0] ?? ''

const versionIn = (reply: object) =>
  Object.values(reply)
    .map((record?: Partial<EditVersion>) => record?.edit_version)
    .find(Boolean) ?? ''

/** A record that one of two forms has just saved. The demo has gone on with some, which can no longer be edited. */
async function savedOnce(action: string, kind: Kind) {
  const { service, load, id: name, text = 'remark', edited } = kind
  const [loadId, saveId] = typeof name === 'string' ? [name, name] : name
  const faults: string[] = []
  for (const { form, reply } of saved.filter((each) => each.form.action === action && each.service === service)) {
    const id = Number(form[saveId]) ? String(form[saveId]) : idIn(reply)
    const open = async () => versionIn(await server.send(service, { ...form, action: load, [loadId]: id }))
    const save = async (value: string, edit_version: string, requestId?: string) =>
      (await server.send(service, { ...form, ...edited, [saveId]: id, [text]: value, edit_version }, requestId))
        .ReturnMessage
    const read = await open()
    const outcome = await save('一', await open())
    if (outcome === DONE) return { ids: { [saveId]: id }, read, open, save }
    faults.push(`${id}: ${outcome}`)
  }
  throw new Error(`No ${action} of the demo can be edited. ${faults.join()}`)
}

test.each(Object.entries(KINDS))('a stale %s is refused', async (action, kind) => {
  const { ids, read, open, save } = await savedOnce(action, kind)
  expect(read).toMatch(`${Object.values(ids).join()}.`)
  expect([await save('二', read), await save('三', await open()), await save('四', '')]).toEqual([STALE, DONE, DONE])
})

test.each([
  ['CheckPosting', 'SaveCheck'],
  ['OrderPayment', 'SaveOrder'],
])('%s acts on nothing but what was read', async (action, saveAction) => {
  const kind = KINDS[saveAction]
  const posted = saved.find(({ form }) => form.action === action)
  assert(kind && posted)
  const { ids, read, open } = await savedOnce(saveAction, kind)
  const act = async (edit_version: string) =>
    (await server.send(kind.service, { ...posted.form, ...ids, edit_version })).ReturnMessage
  expect([await act(read), await act(await open())]).toEqual([STALE, expect.not.stringContaining(STALE)])
})

test('remarks and attachments are replaced only as they were read, whatever else has become of the order', async () => {
  const { ids, save } = await savedOnce('SaveSales', { service: StockServiceUrl, load: 'GetSalesInfo', id: 'salesId' })
  const { form = {} } = saved.find((each) => each.form.action === 'SaveSales') ?? {}
  const send = (fields: Form) => server.send(StockServiceUrl, { ...form, ...ids, ...fields })
  const read = async () => String(Object(Object(await send({ action: 'GetSalesInfo' })).salesInfo).remark_version)
  const note = async (remark: string, edit_version: string) =>
    (await send({ action: 'SaveRemark', data_id: ids.salesId ?? '', data_type: '1', remark, edit_version }))
      .ReturnMessage
  const first = await read()
  await note('甲', first)
  const second = await read()
  expect([await save('甲', ''), await note('乙', first), await note('丙', second)]).toEqual([DONE, STALE, DONE])
})

test('what a form has itself saved without getting the reply does not make it stale', async () => {
  const { open, save } = await savedOnce('SaveIncome', BILL)
  const loaded = await open()
  const outcomes = [
    await save('没有回复', loaded, 'lost'),
    await save('另一张表单', loaded, 'other'),
    await save('改过', loaded, 'lost.again'),
    await save('又改过', loaded, 'lost.again.again'),
    await save('同事', ''),
    await save('再改', loaded, 'lost.again.again.again'),
  ]
  expect(outcomes).toEqual([DONE, STALE, DONE, DONE, DONE, STALE])
})
