import { expect, test } from 'vitest'
import { today } from '@/domain/dates'
import { AssetServiceUrl, FinanceServiceUrl } from '@/domain/services'
import { employeeRecords, NO_RIGHT } from '@/server/engines/access'
import { useTestServer } from '@/server/testing'
import { assetRecords } from './assets'
import { monthsAgo, openRegister, type AssetFields } from './register.fixture'

const server = useTestServer()
const numbered = (...numbers: string[]) => ({
  num: numbers.length,
  sn_type: 'manual',
  serial_sn: JSON.stringify(numbers),
})

test('a registration shares its opening depreciation among its units, and a label finds its own unit first', async () => {
  const { owner, enter, enterAll, paper, asset } = await openRegister(server)
  await enter({ asset_name: '别的' })
  const terms = { original_value: 1000, residual_value_rate: 5, estimate_month: 60, begin_depreciated_month: 6 }
  const ids = await enterAll({
    ...numbered('D1', ' D10 ', 'D2'),
    ...terms,
    begin_depreciated_amount: 100,
    ...paper('a.jpg'),
  })
  const units = await Promise.all(ids.map((id) => asset(id)))
  expect(units.map((unit) => [unit.asset_no, unit.depreciation_amount, unit.depreciation_amount_month])).toEqual([
    ['D1', '33.33', '16.98'],
    ['D10', '33.33', '16.98'],
    ['D2', '33.34', '16.98'],
  ])
  expect(units.map((unit) => unit.attach_list.length)).toEqual([1, 1, 1])

  const list = (fields: { keyword: string; status?: string; end_time?: string }) =>
    owner.ok(AssetServiceUrl, { action: 'GetAssetList', category_id: 99, employee_id: 99, pageSize: 2, ...fields })
  expect(await list({ keyword: 'D', status: '99', end_time: today() })).toMatchObject({
    total_net_assets: '2900.00',
    total_depreciation_amount: '100.00',
    RecordCount: 3,
  })
  expect((await list({ keyword: 'D1', status: '2,0' })).AssetList.map((row) => row.asset_no)).toEqual(['D1', 'D10'])
  expect((await list({ keyword: 'D', status: '1,2' })).RecordCount).toBe(0)
})

test('automatic numbers skip those typed by hand and are not used again', async () => {
  const { owner, enter, enterAll, asset } = await openRegister(server)
  const number = (running: string) => `ZC${today().replaceAll('-', '')}${running}`
  await enter(numbered(number('002')))
  const [first = 0, second = 0] = await enterAll({ num: 2, sn_type: 'auto' })
  expect([(await asset(first)).asset_no, (await asset(second)).asset_no]).toEqual([number('001'), number('003')])
  await owner.ok(AssetServiceUrl, { action: 'DeleteAsset', assetId: second })
  expect((await asset(await enter())).asset_no).toBe(number('004'))
})

test('what is refused leaves no unit behind', async () => {
  const { owner, enter, machine, subject } = await openRegister(server)
  await enter({ ...numbered('A'), is_depreciation: 0, original_value: '', residual_value_rate: '', estimate_month: '' })
  const cases: [AssetFields, string][] = [
    [{ num: '' }, '数量须为'],
    [{ num: 1.5 }, '数量须为'],
    [{ num: 1001 }, '数量须为'],
    [numbered('B', 'A'), '“A”已存在'],
    [numbered('B', 'B '), '“B”已存在'],
    [{ ...numbered('B'), num: 2 }, '共2个'],
    [{ original_value: 0 }, '请输入资产原值'],
    [{ residual_value_rate: '' }, '请输入残值率'],
    [{ residual_value_rate: 101, is_depreciation: 0 }, '0到100'],
    [{ estimate_month: 1.5 }, '整数'],
    [{ begin_depreciated_amount: -1 }, '不能小于0'],
    [{ num: 2, begin_depreciated_amount: '12000.01' }, '不能大于资产原值'],
    [{ begin_depreciated_month: 12, begin_depreciated_amount: 5399.87 }, '还有0.13元未折旧'],
    [{ depreciation_type_id: subject('工资') }, '分类不存在'],
    [{ category_id: subject('差旅费') }, '分类不存在'],
  ]
  for (const [fields, reason] of cases) expect(await owner.refused(AssetServiceUrl, machine(fields))).toContain(reason)
  expect((await owner.ok(AssetServiceUrl, { action: 'GetAssetList' })).RecordCount).toBe(1)
})

test('an edit keeps the number and the records, and changes the postings to come', async () => {
  const { owner, enter, machine, post, asset } = await openRegister(server)
  const assetId = await enter(numbered('A'))
  await post(monthsAgo(1), assetId)
  expect(await owner.refused(AssetServiceUrl, machine({ assetId, original_value: 400 }))).toContain('不能大于资产原值')
  await enter({ assetId, asset_no: '', estimate_month: 2 })
  await post(monthsAgo(0), assetId)
  const { DepreciationList } = await owner.ok(AssetServiceUrl, { action: 'GetAssetDepreciation' })
  expect(DepreciationList.map(({ amount }) => amount)).toEqual(['4950.00', '450.00'])
  expect(await asset(assetId)).toMatchObject({ asset_no: 'A', net_assets: '600.00' })
})

test('no edit strands value with no month left to post it, and what was stranded before can be mended', async () => {
  const { owner, enter, machine, post, asset } = await openRegister(server)
  const assetId = await enter({ estimate_month: 2 })
  const edit = (fields: AssetFields) => ({ assetId, estimate_month: 2, ...fields })
  const refusal = (fields: AssetFields) => owner.refused(AssetServiceUrl, machine(edit(fields)))
  const opened = await enter({ begin_depreciated_month: 6, begin_depreciated_amount: 1000 })
  const shortened = machine({
    assetId: opened,
    estimate_month: 6,
    begin_depreciated_month: 6,
    begin_depreciated_amount: 1000,
  })
  expect(await owner.refused(AssetServiceUrl, shortened)).toContain('请核对期初累计折旧')
  await post(monthsAgo(1), assetId)
  expect(await refusal({ estimate_month: 1 })).toBe('已折旧1期，还有2700.00元未折旧，预期使用月数须大于1')
  expect(await refusal({ begin_depreciated_month: 1 })).toContain('请核对期初累计折旧')
  await post(monthsAgo(0), assetId)
  for (const fields of [{ original_value: 7000 }, { residual_value_rate: 0 }])
    expect(await refusal(fields)).toContain('预期使用月数须大于2')
  await enter(edit({ estimate_month: 1, is_depreciation: 0 }))
  expect(await refusal({ original_value: 7000 })).toContain('还有900.00元')

  assetRecords.update(owner.book, { id: assetId }, { value: 7000_00, residual: 700_00, depreciates: true })
  await enter(edit({ original_value: 7000, asset_name: '旧机器' }))
  expect(await refusal({ original_value: 8000 })).toContain('还有1800.00元')
  await enter(edit({ original_value: 7000, estimate_month: 3 }))
  await post(monthsAgo(2), assetId)
  expect((await asset(assetId)).net_assets).toBe('700.00')
})

test('an asset is handed to one employee at a time, who may hand it back without any right', async () => {
  const { owner, enter, asset, log, paper } = await openRegister(server)
  const id = await enter()
  const holder = await server.addMember(owner, { name: '员工甲', grants: {} })
  const other = await server.addMember(owner, { grants: { asset_list: ['view'] } })
  const handover = (type: string, employee_id?: number) =>
    ({ action: 'AssetReceive', id, type, employee_id, action_time: '2025-03-10' }) as const

  expect(await owner.refused(AssetServiceUrl, handover('return'))).toContain('未被领用')
  await owner.ok(AssetServiceUrl, { ...handover('receive', holder.employeeId), remark: '出差', ...paper('b.jpg') })
  expect(await asset(id, other)).toMatchObject({ status: 1, employee_name: '员工甲', action_list: { edit: '0' } })
  expect(await owner.refused(AssetServiceUrl, handover('receive', other.employeeId))).toContain('使用中')
  expect(await other.refused(AssetServiceUrl, handover('return'))).toBe(NO_RIGHT)
  const shownWith = ({ employeeId }: typeof holder) => ({ ...handover('return'), holder_id: employeeId })
  expect(await owner.refused(AssetServiceUrl, shownWith(other))).toContain('他人领用')
  await holder.ok(AssetServiceUrl, shownWith(holder))
  expect(await asset(id)).toMatchObject({ status: 0, employee_id: 0 })
  expect(await log(id)).toMatchObject([
    { log_type: 3, content: '员工甲于2025-03-10退还', attach_list: [] },
    { log_type: 2, content: '员工甲于2025-03-10领用，备注：出差', attach_list: [{ file_name: 'b.jpg' }] },
    { log_type: 1 },
  ])
  expect((await owner.ok(AssetServiceUrl, { action: 'GetAssetLog', log_type: '3,2' })).RecordCount).toBe(2)

  employeeRecords.update(owner.book, { id: holder.employeeId }, { hasLeft: true })
  expect(await owner.refused(AssetServiceUrl, handover('receive', holder.employeeId))).toContain('已离职')
})

test('papers are hidden from whoever may not see assets, and go when their asset goes', async () => {
  const { owner, enter, paper } = await openRegister(server)
  const id = await enter(paper('c.jpg'))
  const receipt = { type: 'receive', employee_id: owner.employeeId, action_time: today(), ...paper('d.jpg') }
  await owner.ok(AssetServiceUrl, { action: 'AssetReceive', id, ...receipt })
  const outsider = await server.addMember(owner, { grants: { attach_list: ['show', 'view'] } })
  const seenBy = async (member = owner) => (await member.ok(FinanceServiceUrl, { action: 'GetAttachList' })).RecordCount
  expect([await seenBy(), await seenBy(outsider)]).toEqual([2, 0])
  await owner.ok(AssetServiceUrl, { action: 'DeleteAsset', assetId: id })
  expect(await seenBy()).toBe(0)
})
