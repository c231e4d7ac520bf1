/** Finding invoices and showing them, and what every way of entering one has in common. */
import { and, eq, type SQL } from 'drizzle-orm'
import { INVOICE_SIDES, INVOICE_STATUS } from '@/domain/invoices'
import { fromCents } from '@/domain/money'
import type { ActionKey } from '@/domain/permissions'
import type { InvoiceFace, InvoiceRow } from '@/protocol/finance/invoices'
import { bookRecords, inBook, type Book, type Condition } from '@/server/db/book'
import { refuse } from '@/server/db/refusal'
import { employees } from '@/server/db/tables/access'
import { categories, counterparties, projects } from '@/server/db/tables/master-data'
import { dataScope, requireRight, type Caller } from '@/server/engines/access'
import { writeLog } from '@/server/engines/log'
import { bookSettings } from '@/server/engines/settings'
import { ofKind } from '@/server/features/master-data/categories'
import { invoices, type Invoice } from './tables'

export const invoiceRecords = bookRecords(invoices, '发票')
const invoiceCategories = bookRecords(categories, '发票类型')

export const invoiceScope = (caller: Caller): Condition => dataScope(caller, 'invoice', invoices)

export function visibleInvoices(caller: Caller, ...conditions: Condition[]): Condition {
  return inBook(caller.book, invoices, eq(invoices.isVoid, false), invoiceScope(caller), ...conditions)
}

/** An invoice within the caller's data rights, once it is certain that they may do this to it. */
export function invoiceFor(caller: Caller, id: number, action: ActionKey): Invoice {
  const invoice = invoiceRecords.get(caller.book, id, visibleInvoices(caller))
  requireRight(caller, INVOICE_SIDES[invoice.type].module, action)
  return invoice
}

export function invoiceRows(book: Book, where: Condition, page?: { order: SQL[]; limit: number; offset: number }) {
  const query = book.db
    .select({
      invoice: invoices,
      category: categories.name,
      counterparty: counterparties.name,
      project: projects.name,
      creator: employees.name,
    })
    .from(invoices)
    .innerJoin(categories, eq(categories.id, invoices.categoryId))
    .leftJoin(counterparties, eq(counterparties.id, invoices.counterpartyId))
    .leftJoin(projects, eq(projects.id, invoices.projectId))
    .leftJoin(employees, and(eq(employees.userId, invoices.creatorId), eq(employees.bookId, invoices.bookId)))
    .where(where)
  const found = page
    ? query
        .orderBy(...page.order)
        .limit(page.limit)
        .offset(page.offset)
    : query
  return found.all().map(({ invoice, ...names }): InvoiceRow => ({
    id: invoice.id,
    invoice_type: invoice.type,
    status: invoice.status,
    amount: fromCents(invoice.amount),
    invoice_detail_total_amount: fromCents(invoice.covered),
    invoice_unopened_amount: fromCents(invoice.amount - invoice.covered),
    date: invoice.date,
    category_id: invoice.categoryId,
    category_name: names.category,
    invoice_title: invoice.title,
    tax_number: invoice.taxNumber,
    invoice_no: invoice.number,
    payee_id: invoice.counterpartyId ?? 0,
    payee_name: names.counterparty ?? '',
    project_id: invoice.projectId ?? 0,
    project_name: names.project ?? '',
    remark: invoice.remark,
    user_name: names.creator ?? '',
    add_time: invoice.createdAt,
  }))
}

export function checkedFace(book: Book, { category_id, invoice_title, tax_number, invoice_no }: InvoiceFace) {
  const category = invoiceCategories.getOptional(book, category_id, ofKind('invoicetype')) ?? refuse('发票类型不能为空')
  if (!invoice_title) refuse('发票抬头不能为空')
  if (!invoice_no && bookSettings(book).is_invoice_no_required === 1) refuse('发票号码不能为空')
  return { categoryId: category.id, title: invoice_title, taxNumber: tax_number, number: invoice_no }
}

export function logInvoice(caller: Caller, invoice: Invoice, operation: string, amount = invoice.amount): void {
  const noun = `${invoice.status === INVOICE_STATUS.Pre ? '预开' : ''}${INVOICE_SIDES[invoice.type].word}发票`
  const detail = `${operation}${noun}，抬头${invoice.title}，金额${fromCents(amount)}`
  writeLog(caller, { operation, detail, recordId: invoice.id })
}
