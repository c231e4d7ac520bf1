/**
 * What the signed-in user's role allows. These checks decide what a page offers; the back end checks again.
 * They read the role on every call, so they follow a switch of account or book.
 */
import { roleAllows, type ActionKey, type ModuleKey } from '@/domain/permissions'
import { globalData } from './session'

export function hasPermission(module: ModuleKey, action: ActionKey): boolean {
  return roleAllows(globalData.CommonUserInfo?.RoleValueList[0], module, action)
}

const can = (action: ActionKey) => (module: ModuleKey) => hasPermission(module, action)

export const canShow = can('show')
export const canAdd = can('add')
export const canEdit = can('edit')
export const canDelete = can('delete')
export const canPayment = can('payment')
export const canViewPurchasePrice = can('viewpurchaseprice')
export const canViewSalePrice = can('viewsaleprice')
export const canViewFinanceInfo = can('viewfinanceinfo')
export const canPermission = can('permission')

/** What a page says when a check fails. */
export const DENIED = {
  add: '暂无添加权限',
  edit: '暂无编辑权限',
  delete: '暂无删除权限',
  merge: '暂无合并权限',
  feature: (name: string) => `${name},没有该功能权限！请联系管理员`,
}
