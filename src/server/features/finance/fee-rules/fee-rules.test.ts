import { expect, test } from 'vitest'
import { FinanceServiceUrl } from '@/domain/services'
import { useTestServer } from '@/server/testing'
import { openBooks } from '@/server/testing/books'

const server = useTestServer()
const RULE = { action: 'SavePayTypeCharge', charge_name: '刷卡', charge_rate: '0.6' } as const

test("an account's default is set, cleared, and lost with its rule, while booked fees stay", async () => {
  const { owner, cash, earn, info } = await openBooks(server)
  const { charge_id } = await owner.ok(FinanceServiceUrl, { ...RULE, cumulative_amount: -1, max_amount: '' })
  const setDefault = (id: number | '') =>
    owner.ok(FinanceServiceUrl, { action: 'SavePayTypeChargeSetting', paytype_id: cash, charge_id: id })
  const getDefault = () => owner.ok(FinanceServiceUrl, { action: 'GetPayTypeChargeId', paytype_id: cash })

  await setDefault(charge_id)
  expect((await getDefault()).charge_info).toMatchObject({ cumulative_amount: '-1.00', max_amount: '0.00' })
  await setDefault('')
  expect((await getDefault()).charge_id).toBe(0)

  await setDefault(charge_id)
  const bill = await earn({ charge_id, charge_amount: '0.6' })
  await owner.ok(FinanceServiceUrl, { action: 'DeletePayTypeCharge', charge_id })
  expect((await getDefault()).charge_id).toBe(0)
  expect(await info(bill)).toMatchObject({ charge_id: 0, charge_amount: '0.60' })
})

test.each([
  [{ charge_rate: -1 }, '费率必须在0到100之间'],
  [{ charge_rate: 'abc' }, '费率不正确'],
  [{ min_amount: -1 }, '单笔最低金额不能小于0'],
])('%j is refused', async (fields, message) => {
  const owner = await server.register()
  expect(await owner.refused(FinanceServiceUrl, { ...RULE, ...fields })).toBe(message)
})
