/** The roles that a new book starts with. */
import { DATA_AREAS, type DataRights } from '@/domain/data-rights'
import { PERMISSION_GROUPS } from '@/domain/permission-catalogue'
import type { ModuleKey } from '@/domain/permissions'
import { keysOf, recordOf } from '@/domain/records'
import type { Grants } from '@/server/db/tables/access'

const BOOKKEEPER_GROUPS = [
  '财务管理',
  '预收预付',
  '基础资料',
  '订单管理',
  '产品与仓库',
  '定制销售',
  '发票管理',
  '资产管理',
  '报表管理',
]
const BOOKKEEPER_EXTRAS: ModuleKey[] = ['account_seal', 'attach_list']

const BOOKKEEPER_MODULES = PERMISSION_GROUPS.flatMap(({ title, modules }) =>
  modules.filter(({ key }) => BOOKKEEPER_GROUPS.includes(title) || BOOKKEEPER_EXTRAS.includes(key)),
)

const CLERK_MODULES: ModuleKey[] = ['income_list', 'expenditure_list', 'reimbursement_list']

/** A clerk sells, and learns no purchase price, cost or profit. */
const SELLING: Grants = {
  stock_sale_list: ['show', 'view', 'add', 'edit', 'copy', 'payment'],
  stock_product_list: ['show', 'viewsaleprice'],
}

/** A clerk still picks from all counterparties and projects. */
const CLERK_AREAS = keysOf(DATA_AREAS).filter((area) => area !== 'counterparty' && area !== 'project')

/** Everybody files requests and reports; these rights reach only one's own. */
const PAPERWORK_GRANTS: Grants = recordOf(['workflow_instance_list', 'report_list'], () => [
  'show',
  'view',
  'add',
  'edit',
  'delete',
])

interface RoleTemplate {
  name: string
  grants: Grants
  dataRights?: DataRights
}

export const SYSTEM_ROLE_NAME = '超级管理员'

export const BOOKKEEPER_ROLE: RoleTemplate = {
  name: '会计',
  grants: { ...Object.fromEntries(BOOKKEEPER_MODULES.map(({ key, actions }) => [key, actions])), ...PAPERWORK_GRANTS },
}

export const CLERK_ROLE: RoleTemplate = {
  name: '员工',
  grants: { ...recordOf(CLERK_MODULES, () => ['show', 'view', 'add', 'edit']), ...SELLING, ...PAPERWORK_GRANTS },
  dataRights: recordOf(CLERK_AREAS, () => ['enter_self_ctrl']),
}

export const DEFAULT_ROLES = [BOOKKEEPER_ROLE, CLERK_ROLE]
