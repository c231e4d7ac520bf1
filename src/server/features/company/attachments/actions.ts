import { sql } from 'drizzle-orm'
import { attachmentActions } from '@/protocol/company/attachments'
import { employees } from '@/server/db/tables/access'
import { bills } from '@/server/db/tables/bills'
import { counterparties, projects } from '@/server/db/tables/master-data'
import { can } from '@/server/engines/access'
import { attachmentPage, FILE_ROUTES, uploadToken } from '@/server/engines/attachments'
import { billScope } from '@/server/engines/bills'
import { counterpartyScope } from '@/server/features/master-data/counterparties'
import { invoices, invoiceScope } from '@/server/features/finance/invoices'
import { projectScope } from '@/server/features/master-data/projects'
import { action } from '@/server/http/action'

export const getAttachServiceInfo = action(attachmentActions.GetAttachServiceInfo, {
  right: 'none',
  run: ({ book, key, origin }) => ({ Token: uploadToken(key, book.id), FileServiceUrl: origin + FILE_ROUTES.upload }),
})

export const getAttachList = action(attachmentActions.GetAttachList, {
  right: ['attach_list', 'show'],
  run: (caller, search) =>
    attachmentPage(caller, search, [
      { table: bills, scope: billScope(caller) },
      { table: counterparties, scope: counterpartyScope(caller) },
      { table: projects, scope: projectScope(caller) },
      { table: invoices, scope: invoiceScope(caller) },
      // Contracts and identity cards are for those who may open the personnel file.
      { table: employees, scope: can(caller, 'employee_list', 'view') ? undefined : sql`0` },
    ]),
})
