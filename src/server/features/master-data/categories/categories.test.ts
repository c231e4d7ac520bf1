import { expect, test } from 'vitest'
import { CategoryServiceUrl, CustomerServiceUrl, EmployeeServiceUrl } from '@/domain/services'
import type { Member } from '@/server/demo'
import { useTestServer } from '@/server/testing'

const server = useTestServer()

async function listOf(member: Member, category_type: string, parent_id?: number) {
  return (await member.ok(CategoryServiceUrl, { action: 'GetCategoryList', category_type, parent_id })).CategoryList
}
const namesOf = async (member: Member, kind: string) => (await listOf(member, kind)).map((row) => row.category_name)

async function add(member: Member, category_type: string, category_name: string, parent_id = 0) {
  const reply = await member.ok(CategoryServiceUrl, { action: 'SaveCategory', category_type, category_name, parent_id })
  return reply.category_id
}

const sortData = (...ids: number[]) => JSON.stringify(ids.map((id, index) => ({ id, sort_id: index + 1 })))

test('a batch adds each new name once, and a dragged order outlasts a rename and an addition', async () => {
  const owner = await server.register()
  const category_type = 'customertype'
  await owner.ok(CategoryServiceUrl, {
    action: 'BatchSaveCategory',
    category_type,
    category_name: '房东, 客户,,房东\n物流',
  })
  expect(await namesOf(owner, category_type)).toEqual(['客户', '供应商', '房东', '物流'])

  const ids = (await listOf(owner, category_type)).map((row) => row.id).reverse()
  await owner.ok(CategoryServiceUrl, { action: 'SaveSort', sort_data: sortData(...ids) })
  await owner.ok(CategoryServiceUrl, {
    action: 'SaveCategory',
    category_type,
    category_id: ids[1],
    category_name: '物业',
    sort_id: 0,
  })
  await add(owner, category_type, '同行')
  expect(await namesOf(owner, category_type)).toEqual(['物流', '物业', '供应商', '客户', '同行'])
})

test('departments are ordered by the same action, under their own right, and a foreign id undoes it all', async () => {
  const owner = await server.register()
  const addDepartment = async (department_name: string) =>
    (await owner.ok(EmployeeServiceUrl, { action: 'SaveDepartment', department_name })).departmentId
  const [sales, finance] = [await addDepartment('销售部'), await addDepartment('财务部')]
  const foreign = await add(await server.register(), 'shareholder', '外人')
  const labelKeeper = await server.addMember(owner, { grants: { customertype_category_list: ['edit'] } })

  await owner.ok(CategoryServiceUrl, { action: 'SaveSort', sort_data: sortData(finance, sales) })
  await owner.refused(CategoryServiceUrl, { action: 'SaveSort', sort_data: sortData(sales, finance, foreign) })
  await labelKeeper.refused(CategoryServiceUrl, { action: 'SaveSort', sort_data: sortData(sales, finance) })
  const { DepartmentList } = await owner.ok(EmployeeServiceUrl, { action: 'GetDepartmentList' })
  expect(DepartmentList.map((row) => row.id)).toEqual([finance, sales])
})

test('subjects form a tree of two levels', async () => {
  const owner = await server.register()
  const rent = await add(owner, 'incometype', '租金')
  const shop = await add(owner, 'incometype', '商铺', rent)
  const { MultiCategoryList } = await owner.ok(CategoryServiceUrl, {
    action: 'GetMultiCategoryList',
    category_type: 'incometype',
  })
  expect(MultiCategoryList.at(-1)).toMatchObject({ category_id: rent, child_data: [{ category_id: shop }] })
  expect((await listOf(owner, 'incometype')).at(-1)).toMatchObject({ id: rent, child_count: 1 })

  const label = await add(owner, 'customertype', '同行')
  const system = (await listOf(owner, 'incometype')).find((row) => row.is_sys)?.id
  for (const [fields, message] of [
    [{ parent_id: shop }, '科目最多只有两级'],
    [{ parent_id: rent, category_name: '商铺' }, '名称“商铺”已存在'],
    [{ parent_id: rent, category_type: 'expendituretype' }, '分类不存在'],
    [{ parent_id: label, category_type: 'customertype' }, '该分类不能添加下级'],
    [{ category_id: system }, '系统科目不能修改'],
  ] as const) {
    const request = { action: 'SaveCategory', category_type: 'incometype', category_name: '新科目', ...fields } as const
    expect(await owner.refused(CategoryServiceUrl, request)).toBe(message)
  }
})

test('a category is deleted only when nothing points at it', async () => {
  const owner = await server.register()
  const [used, spare] = [await add(owner, 'customertype', '房东'), await add(owner, 'customertype', '同行')]
  await owner.ok(CustomerServiceUrl, { action: 'SaveCustomer', customer_name: '甲公司', customer_type: used })
  const request = { action: 'DeleteCategory', category_type: 'customertype' } as const

  expect(await owner.refused(CategoryServiceUrl, { ...request, category_id: used })).toBe('该分类已被使用，不能删除')
  await owner.ok(CategoryServiceUrl, { ...request, category_id: spare })
  expect(await namesOf(owner, 'customertype')).toEqual(['客户', '供应商', '房东'])
})
