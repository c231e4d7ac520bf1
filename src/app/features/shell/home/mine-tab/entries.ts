import type { MenuItem } from '@/app/core/menu'

type Entry = Omit<MenuItem, 'key'>

const NOT_FOR_NOW = '暂时没有该功能权限！请联系管理员'

/** One that the role may not open is shown locked, and says `denial` if it has words of its own. */
export const SETTING_TILES: readonly (Entry & { denial?: string })[] = [
  { name: '默认设置', icon: 'ri-equalizer-fill', tone: 'primary', page: 'defaultSetManage' },
  {
    name: '审核设置',
    icon: 'ri-shield-check-fill',
    tone: 'warning',
    page: 'auditSetManage',
    module: 'audit_setting',
    denial: NOT_FOR_NOW,
  },
  {
    name: '功能设置',
    icon: 'ri-settings-4-fill',
    tone: 'success',
    page: 'functionSetManage',
    module: 'function_config',
    denial: NOT_FOR_NOW,
  },
  { name: '角色管理', icon: 'ri-shield-user-fill', tone: 'purple', page: 'workerRoleManage', module: 'employee_list' },
  { name: '联系客服', icon: 'ri-customer-service-2-fill', tone: 'teal', page: 'customerService' },
]

/** One that the role may not open is left out. */
export const SETTING_ROWS: readonly (Entry & { note?: string })[] = [
  {
    name: '安全登录方式',
    note: '启动时开启指纹或密码登录',
    icon: 'ri-fingerprint-line',
    tone: 'success',
    page: 'secureLoginManage',
  },
  {
    name: '账套管理',
    note: '切换账套和公司',
    icon: 'ri-book-2-fill',
    tone: 'warning',
    page: 'bookManage',
    module: 'book_list',
  },
  {
    name: '账套封账',
    note: '封账后，不可以修改',
    icon: 'ri-git-repository-private-fill',
    tone: 'danger',
    page: 'closeAccountManage',
    module: 'account_seal',
  },
  { name: '帮助中心', icon: 'ri-question-fill', tone: 'primary', page: 'helpManage' },
  { name: '意见反馈', icon: 'ri-feedback-fill', tone: 'teal', page: 'opinionManage' },
  { name: '设置中心', note: '更多数据设置', icon: 'ri-settings-3-fill', tone: 'purple', page: 'me_center' },
]
