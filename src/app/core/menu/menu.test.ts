import { expect, test, vi } from 'vitest'
import { PERMISSION_GROUPS } from '@/domain/permission-catalogue'
import { DEFAULT_SHORTCUTS, MENU_GROUPS, menuItems } from '.'
import { HUBS } from './hubs'

vi.mock('@/app/platform/feedback', () => ({}))
vi.mock('@/app/platform/navigation', () => ({}))
vi.mock('../session', () => ({}))

const items = [...MENU_GROUPS.flatMap((group) => group.items), ...HUBS]

test('every entry is found by its own key, the default shortcuts too, and an unknown key is dropped', () => {
  expect(menuItems(['GONE', ...items.map((item) => item.key)])).toEqual(items)
  expect(DEFAULT_SHORTCUTS).toHaveLength(12)
})

test('the role editor can grant the right of every entry', () => {
  const grantable = PERMISSION_GROUPS.flatMap((group) => group.modules).filter(({ actions }) =>
    actions.includes('show'),
  )
  expect(items.filter(({ module }) => module && !grantable.some(({ key }) => key === module))).toEqual([])
})
