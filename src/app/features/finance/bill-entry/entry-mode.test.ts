import { expect, test } from 'vitest'
import { entryModeOf, entryTitle } from './entry-mode'
import { ENTRY_SIDES } from './sides'

test.each([
  ['income', 'id=0&relation_type=4', '新增收入', { isBlank: true, relation: undefined }],
  ['income', 'id=12&correction=0', '编辑收入账单', { isUpdate: true, isBlank: false }],
  ['income', 'id=12&copy=1', '复制收入账单', { id: 12, isUpdate: false }],
  ['income', 'id=12&copy=1&multi=1', '编辑多笔收入账单', { isUpdate: false }],
  ['expenditure', 'id=12&multi=1&correction=1', '更正支出账单', { isUpdate: true }],
  ['income', 'id=0&relation_id=7', '应收转收入', { source: 'debt', isBlank: false }],
  ['income', 'relation_id=7&relation_type=2', '新增收入', { source: undefined }],
  ['expenditure', 'multi=1&relation_id=7&relation_type=2', '报销转支出', { source: 'reimbursement' }],
  ['expenditure', 'relation_id=5&relation_type=99', '新增支出', { relation: { relation_id: 5, relation_type: 99 } }],
] as const)('%s opened with %s is %s', (kind, query, title, expected) => {
  const mode = entryModeOf(ENTRY_SIDES[kind], Object.fromEntries(new URLSearchParams(query)))
  expect(mode).toMatchObject(expected)
  expect(entryTitle(ENTRY_SIDES[kind], mode)).toBe(title)
})
