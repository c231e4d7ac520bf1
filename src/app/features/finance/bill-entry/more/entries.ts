/** Every way of recording advances: each kind's addition, refund and use, and the four offsets. */
import type { Tile } from '@/app/core/menu'
import type { PageName } from '@/app/platform/routes'
import { ADVANCE_KINDS, type AdvanceCode } from '@/domain/advance-kinds'
import type { CustomerType } from '@/domain/codes'
import type { ModuleKey } from '@/domain/permissions'
import type { OffsetCode } from '@/domain/write-off-kinds'

export interface Entry {
  name: string
  /** Whose right to add it takes. */
  module: ModuleKey
  page: PageName
  addType: CustomerType
}

interface Column extends Omit<Tile, 'name'> {
  code: AdvanceCode
  add: string
  refund: string
  use: string
}

const RECEIVED: Column[] = [
  {
    code: 'pre_receive',
    icon: 'ri-inbox-archive-fill',
    tone: 'teal',
    add: '预收货款',
    refund: '预收货款退回',
    use: '预收货款消费',
  },
  {
    code: 'borrow',
    icon: 'ri-login-circle-fill',
    tone: 'primary',
    add: '借入',
    refund: '偿还借款',
    use: '预收借款消费',
  },
  {
    code: 'receive_deposit',
    icon: 'ri-safe-2-fill',
    tone: 'success',
    add: '收押金',
    refund: '退还押金',
    use: '预收押金消费',
  },
]

const PAID: Column[] = [
  {
    code: 'pre_pay',
    icon: 'ri-inbox-unarchive-fill',
    tone: 'danger',
    add: '预付货款',
    refund: '预付货款退回',
    use: '预付货款消费',
  },
  { code: 'lend', icon: 'ri-logout-circle-r-fill', tone: 'warning', add: '借出', refund: '收回借款', use: '借出消费' },
  {
    code: 'pay_deposit',
    icon: 'ri-shield-keyhole-fill',
    tone: 'purple',
    add: '付押金',
    refund: '收回押金',
    use: '已付押金消费',
  },
]

const OPERATIONS = [
  { label: '新增操作', operation: 'add', page: 'addPreReceivablePay' },
  { label: '退回操作', operation: 'refund', page: 'addPreReceivablePayCheck' },
  { label: '消费操作', operation: 'use', page: 'addPreReceivablePayCheck' },
] as const

function rowsOf(columns: Column[]) {
  return OPERATIONS.map(({ label, operation, page }) => ({
    label,
    entries: columns.map(({ code, icon, tone, ...names }): Entry & Tile => {
      const kind = ADVANCE_KINDS[code]
      const addType = operation === 'add' ? code : kind[operation]
      return { name: names[operation], icon, tone, module: kind.module, page, addType }
    }),
  }))
}

export const ADVANCE_SECTIONS = [
  { title: '预收账户记账', rows: rowsOf(RECEIVED) },
  { title: '预付账户记账', rows: rowsOf(PAID) },
]

export const OFFSET_ENTRIES: { name: string; code: OffsetCode }[] = [
  { name: '预收款对冲应收款', code: 'prereceivable_hg_receivable' },
  { name: '预收款对冲预付款', code: 'prereceivable_hg_prepayable' },
  { name: '预付款对冲应付款', code: 'prepayable_hg_payable' },
  { name: '应收款对冲应付款', code: 'receivable_hg_payable' },
]
