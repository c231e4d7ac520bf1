import type { MenuItem } from './menu-item'

/** The hub pages themselves, open to everyone. A stored shortcut may name one, but they are not offered. */
export const HUBS: readonly MenuItem[] = [
  { key: 'FINANCE_MANAGE', name: '财务管理', icon: 'ri-money-cny-circle-fill', tone: 'primary', page: 'financeManage' },
  { key: 'ERP_MANAGE', name: '进销存', icon: 'ri-store-2-fill', tone: 'warning', page: 'erpManage' },
  { key: 'WORKER_MANAGE', name: '员工管理', icon: 'ri-team-fill', tone: 'success', page: 'workerManage' },
  { key: 'AUDIT_MANAGE', name: '审核管理', icon: 'ri-shield-check-fill', tone: 'danger', page: 'auditManage' },
  { key: 'ASSET_MANAGE', name: '资产管理', icon: 'ri-building-2-fill', tone: 'purple', page: 'assetManage' },
  { key: 'INVOICE_MANAGE', name: '发票管理', icon: 'ri-coupon-2-fill', tone: 'warning', page: 'invoiceManage' },
  { key: 'FORM_MANAGE', name: '报表管理', icon: 'ri-bar-chart-box-fill', tone: 'teal', page: 'formManage' },
  { key: 'SYSTEM_MANAGE', name: '系统管理', icon: 'ri-settings-3-fill', tone: 'primary', page: 'systemManage' },
]
