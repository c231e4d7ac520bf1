/** A company with the master data that bills need, and short ways to book and to read the books over HTTP. */
import { eq } from 'drizzle-orm'
import { fromCents } from '@/domain/money'
import { CategoryServiceUrl, CustomerServiceUrl, FinanceServiceUrl, ProjectServiceUrl } from '@/domain/services'
import type { billEntryActions } from '@/protocol/finance/bill-entry'
import type { billListActions } from '@/protocol/finance/bill-list'
import type { RequestOf } from '@/protocol/declare'
import type { reimbursementActions } from '@/protocol/finance/reimbursements'
import { bookRecords, type BookTable } from '@/server/db/book'
import { inTransaction } from '@/server/db/connection'
import { accountRecords } from '@/server/db/master-records'
import { accounts, categories } from '@/server/db/tables/master-data'
import { auditAlone } from '@/server/demo/audit-flow'
import type { Member } from '@/server/demo/client'
import { saveBookSettings } from '@/server/engines/settings'
import type { TestServer } from './test-server'

export type BillFields = Partial<RequestOf<typeof billEntryActions.SaveIncome>>
export type ClaimFields = Partial<RequestOf<typeof reimbursementActions.SaveReimbursement>>
export type ListFields = RequestOf<typeof billListActions.GetBillList>
export type Books = Awaited<ReturnType<typeof openBooks>>

export async function openBooks(server: TestServer) {
  const owner = await server.register()
  const { book } = owner
  const idOf = (table: typeof accounts | typeof categories, name: string) =>
    Number(bookRecords<BookTable>(table, name).all(book, eq(table.name, name))[0]?.id)
  const addCounterparty = async (customer_name: string) => {
    const customer_type = idOf(categories, '客户')
    return (await owner.ok(CustomerServiceUrl, { action: 'SaveCustomer', customer_name, customer_type })).customerId
  }

  const cash = idOf(accounts, '现金')
  const subject = (name: string) => idOf(categories, name)
  const usual = { amount: 100, date: '2025-03-10', paytype_id: cash }
  const income = (fields: BillFields = {}) =>
    ({ action: 'SaveIncome', ...usual, category_id: subject('销售收入'), ...fields }) as const
  const expenditure = (fields: BillFields = {}) =>
    ({ action: 'SaveExpenditure', ...usual, category_id: subject('采购支出'), ...fields }) as const
  const reimbursement = (fields: ClaimFields = {}) => {
    const claim = { amount: usual.amount, date: usual.date, employee_id: owner.employeeId }
    return { action: 'SaveReimbursement', ...claim, category_id: subject('办公费用'), ...fields } as const
  }
  const info = async (bill_id: number, by: Member = owner) =>
    (await by.ok(FinanceServiceUrl, { action: 'GetBillInfo', bill_id })).info
  const earn = async (fields?: BillFields, by: Member = owner) =>
    (await by.ok(FinanceServiceUrl, income(fields))).bill_id

  const books = {
    owner,
    cash,
    bank: (await owner.ok(FinanceServiceUrl, { action: 'SavePayType', paytype_name: '银行' })).paytype_id,
    customer: await addCounterparty('甲公司'),
    otherCustomer: await addCounterparty('乙公司'),
    project: (await owner.ok(ProjectServiceUrl, { action: 'SaveProject', project_name: '一号工程' })).projectId,
    shareholder: (
      await owner.ok(CategoryServiceUrl, {
        action: 'SaveCategory',
        category_type: 'shareholder',
        category_name: '股东甲',
      })
    ).category_id,
    subject,
    addCounterparty,
    /** Requests of 100 on the cash account, for posting; `earn` and `spend` post them and give the bill's id. */
    income,
    expenditure,
    earn,
    spend: async (fields?: BillFields, by: Member = owner) =>
      (await by.ok(FinanceServiceUrl, expenditure(fields))).bill_id,
    /** The owner's claim of 100; `claim` posts it and gives its id. */
    reimbursement,
    claim: async (fields?: ClaimFields, by: Member = owner) =>
      (await by.ok(FinanceServiceUrl, reimbursement(fields))).reimbursementId,
    info,
    list: (fields: ListFields, by: Member = owner) =>
      by.ok(FinanceServiceUrl, { action: 'GetBillList', pageIndex: 1, pageSize: 1000, ...fields }),
    totals: (fields: ListFields, by: Member = owner) =>
      by.ok(FinanceServiceUrl, { action: 'GetListStatistics', list_type: 1, ...fields }),
    balanceOf: (accountId: number) => fromCents(accountRecords.get(book, accountId).balance),

    /** Sells on account, and gives the id of the receivable. */
    async receivable(amount: number, fields?: BillFields): Promise<number> {
      const sale = await earn({ amount, payee_id: books.customer, is_receivablepayable: 1, ...fields })
      return Number((await info(sale)).relation_receivable?.id)
    },
    /** From now on, the owner audits this kind. */
    requireAudit: (kind: number) => auditAlone(owner, kind),
    configure(settings: Parameters<typeof saveBookSettings>[1]) {
      inTransaction(book.db, () => saveBookSettings(book, settings))
    },
  }
  return books
}
