/** A server of its own on a book of a given size, with the people and the records that the requests need. */
import { cpSync, mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { M_FLOW_TYPE } from '@/domain/codes'
import { FinanceServiceUrl } from '@/domain/services'
import { signInByApi } from '../e2e/support/api.ts'
import { DEMO_FOLDER, startServer } from '../e2e/support/server.ts'
import { growDemoBook } from './seed.ts'

const OLDEST_FIRST = { sort_field: 1, sort_type: 2 }

export type Book = Awaited<ReturnType<typeof openBook>>

export async function openBook(bills: number) {
  const folder = mkdtempSync(join(tmpdir(), 'bulingzhou-'))
  cpSync(DEMO_FOLDER, folder, { recursive: true })
  growDemoBook(folder, bills)
  const server = await startServer(folder)
  const owner = await signInByApi(server.url, 'owner')
  const clerk = await signInByApi(server.url, 'clerk')

  const { list } = await owner.ok(FinanceServiceUrl, {
    action: 'GetBillList',
    flow_type: M_FLOW_TYPE.Income,
    pageSize: 100,
    ...OLDEST_FIRST,
  })
  const sale = list.find((bill) => bill.payee_id && bill.project_id && bill.paytype_id && !bill.relation_type)
  if (!sale) throw new Error('The demo company has no sale to a customer for a project.')
  const { GroupList } = await owner.ok(FinanceServiceUrl, { action: 'GetReceivableGroupList' })

  async function close() {
    await server.stop()
    rmSync(folder, { recursive: true })
  }
  return { server, owner, clerk, sale: { ...sale, group_id: GroupList[0]?.category_id }, close }
}
