import { expect, test } from 'vitest'
import { M_FLOW_TYPE } from '@/domain/codes'
import { CategoryServiceUrl, FinanceServiceUrl, UserServiceUrl } from '@/domain/services'
import { categoryRecords } from '@/server/db/master-records'
import { saveUserDefaults, userSettings } from '@/server/engines/settings'
import { useTestServer } from '@/server/testing'
import { openBooks } from '@/server/testing/books'

const server = useTestServer()
const category_type = 'expendituretype'

async function openSubjects() {
  const books = await openBooks(server)
  const { owner, subject } = books
  const request = (action: 'MergeCategory' | 'MoveCategory', from: string, to: string) =>
    ({ action, category_type, category_id: subject(from), to_category_id: subject(to) }) as const
  return {
    ...books,
    request,
    spendOn: (first: string, second?: string) =>
      books.spend({ category_id: subject(first), category_id2: second ? subject(second) : 0 }),
    async filingOf(billId: number) {
      const { category_name, category_name2 } = await books.info(billId)
      return [category_name, category_name2].filter(Boolean).join('/')
    },
    async namesUnder(parent?: string) {
      const list = { action: 'GetCategoryList', category_type, parent_id: parent ? subject(parent) : 0 } as const
      return (await owner.ok(CategoryServiceUrl, list)).CategoryList.map((row) => row.category_name)
    },
  }
}

test.each([
  ['MergeCategory', ['差旅费'], '税费', '税费'],
  ['MergeCategory', ['差旅费'], '工资', '人员费用/工资'],
  ['MergeCategory', ['人员费用', '福利'], '快递费', '办公费用/快递费'],
  ['MergeCategory', ['人员费用', '福利'], '人员费用', '人员费用'],
  ['MoveCategory', ['差旅费'], '税费', '税费/差旅费'],
  ['MoveCategory', ['人员费用', '福利'], '快递费', '办公费用/福利'],
] as const)('%s of %j to %s files its bills under %s, and no others', async (action, [first, second], to, expected) => {
  const { owner, request, spendOn, filingOf } = await openSubjects()
  const bill = await spendOn(first, second)
  const bystander = await spendOn('人员费用', '社保')
  await owner.ok(CategoryServiceUrl, request(action, second ?? first, to))
  expect([await filingOf(bill), await filingOf(bystander)]).toEqual([expected, '人员费用/社保'])
})

test('the audit inbox follows a merge and a new name', async () => {
  const { owner, subject, request, spendOn, requireAudit } = await openSubjects()
  const inbox = async () => (await owner.ok(UserServiceUrl, { action: 'GetTodoList' })).TodoList
  await requireAudit(M_FLOW_TYPE.Expenditure)
  await spendOn('差旅费')
  await owner.ok(CategoryServiceUrl, request('MergeCategory', '差旅费', '税费'))
  expect(await inbox()).toMatchObject([{ category_name: '税费' }])

  const renamed = { category_type, category_id: subject('税费'), category_name: '税金' } as const
  await owner.ok(CategoryServiceUrl, { action: 'SaveCategory', ...renamed })
  expect(await inbox()).toMatchObject([{ category_name: '税金' }])
})

test('a merged subject hands over its children, its deleted bills and its place as a default', async () => {
  const { owner, subject, request, spendOn, filingOf, namesUnder } = await openSubjects()
  const [own, moved, deleted] = [
    await spendOn('人员费用'),
    await spendOn('人员费用', '工资'),
    await spendOn('人员费用', '福利'),
  ]
  await owner.ok(FinanceServiceUrl, { action: 'DeleteBill', bill_id: deleted, flow_type: 2 })
  const namesake = { category_type, category_name: '福利', parent_id: subject('办公费用') }
  await owner.ok(CategoryServiceUrl, { action: 'SaveCategory', ...namesake })
  saveUserDefaults(owner.caller, { expenditure_category_id: subject('人员费用') })

  await owner.ok(CategoryServiceUrl, request('MergeCategory', '人员费用', '办公费用'))
  expect(await namesUnder()).not.toContain('人员费用')
  expect(await namesUnder('办公费用')).toEqual(['办公用品', '通讯费', '快递费', '福利', '工资', '社保'])
  expect(await Promise.all([own, moved, deleted].map(filingOf))).toEqual(['办公费用', '办公费用/工资', '办公费用/福利'])
  expect(userSettings(owner.caller).expenditure_category_name).toBe('办公费用')
})

test('a subject that holds two of a name is merged, and both become one', async () => {
  const { owner, subject, request, spendOn, filingOf, namesUnder } = await openSubjects()
  const bill = await spendOn('人员费用', '工资')
  const stored = { kind: category_type, parentId: subject('人员费用'), name: '工资', sort: 9, isSystem: false } as const
  categoryRecords.insert(owner.book, stored)

  await owner.ok(CategoryServiceUrl, request('MergeCategory', '人员费用', '税费'))
  expect([await namesUnder('税费'), await filingOf(bill)]).toEqual([['工资', '社保', '福利'], '税费/工资'])
})

test('what would break a tree is refused', async () => {
  const { owner, subject, request } = await openSubjects()
  const namesake = { category_type, category_name: '税费', parent_id: subject('差旅费') }
  await owner.ok(CategoryServiceUrl, { action: 'SaveCategory', ...namesake })
  for (const [action, from, to, message] of [
    ['MergeCategory', '税费', '税费', '目标科目不能是该科目本身'],
    ['MergeCategory', '人员费用', '工资', '目标科目不能是该科目的二级科目'],
    ['MergeCategory', '人员费用', '快递费', '科目最多只有两级'],
    ['MergeCategory', '税费', '销售收入', '分类不存在'],
    ['MergeCategory', '其他支出', '税费', '系统科目不能合并或移动'],
    ['MoveCategory', '人员费用', '税费', '科目最多只有两级'],
    ['MoveCategory', '工资', '社保', '该科目已在“人员费用”下'],
    ['MoveCategory', '税费', '差旅费', '名称“税费”已存在'],
  ] as const) {
    expect(await owner.refused(CategoryServiceUrl, request(action, from, to))).toBe(message)
  }
})
