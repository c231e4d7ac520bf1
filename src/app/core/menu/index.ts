/**
 * The function menu: one catalogue of every tile on the hubs, from which users also pick their home shortcuts.
 * Hubs show an entry that the role may not open as locked; the home tab leaves it out.
 */
import { showTip } from '@/app/platform/feedback'
import { navigateTo } from '@/app/platform/navigation'
import { canShow, DENIED } from '../permissions'
import { AREA_GROUPS } from './area-groups'
import { FINANCE_GROUPS } from './finance-groups'
import { HUBS } from './hubs'
import type { MenuGroup, MenuItem } from './menu-item'
import { STOCK_GROUPS } from './stock-groups'

export type { MenuGroup, MenuItem, Tile } from './menu-item'
export { AREA_GROUPS, FINANCE_GROUPS, STOCK_GROUPS }

export const MENU_GROUPS: readonly MenuGroup[] = [
  ...Object.values(FINANCE_GROUPS),
  ...Object.values(STOCK_GROUPS),
  ...Object.values(AREA_GROUPS),
]

const ITEMS = new Map([...MENU_GROUPS.flatMap((group) => group.items), ...HUBS].map((item) => [item.key, item]))

/** The entries with these keys, in that order. A key that the catalogue does not hold is dropped. */
export function menuItems(keys: readonly string[]): MenuItem[] {
  return keys.flatMap((key) => ITEMS.get(key) ?? [])
}

export const DEFAULT_SHORTCUTS: readonly MenuItem[] = menuItems([
  'RECEIVABLE_MANAGE',
  'PAYABLE_MANAGE',
  'REIMBURSEMENT_MANAGE',
  'PAY_TYPE_MANAGE',
  'PRE_RECEIVABLE_GOODS',
  'PRE_PAYABLE_GOODS',
  'PRE_RECEIVABLE_LOAN',
  'PRE_PAYABLE_LOAN',
  'PRE_RECEIVABLE_DEPOSIT',
  'PRE_PAYABLE_DEPOSIT',
  'CUSTOMER_MANAGE',
  'PROJECT_MANAGE',
])

export function canOpen(item: Pick<MenuItem, 'module'>): boolean {
  return item.module === undefined || canShow(item.module)
}

export function openMenuItem(
  item: Pick<MenuItem, 'name' | 'module' | 'page' | 'query'>,
  denial = DENIED.feature(item.name),
): void {
  if (canOpen(item)) void navigateTo(item.page, item.query)
  else showTip(denial)
}
