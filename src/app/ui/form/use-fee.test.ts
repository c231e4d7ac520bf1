import { expect, test, vi } from 'vitest'
import { ref } from 'vue'
import { useFee } from './use-fee'

vi.mock('@/app/core/http', () => ({
  postHttp: async () => ({
    ReturnValue: 'true',
    PayTypeChargeList: [{ id: 7, charge_name: '刷卡', charge_rate: '0.6', is_advance: 0 }],
  }),
}))

function feeOn(start: string) {
  const amount = ref(start)
  return { amount, fee: useFee({ amount: () => amount.value }) }
}

test("an account's rule turns the fee on, even before the rules have arrived, and the fee follows the amount", async () => {
  const { amount, fee } = feeOn('1000')
  await fee.followAccount({ charge_id: 7 })
  expect(fee.fields()).toEqual({ charge_id: 7, charge_amount: '6.00' })
  amount.value = '2000'
  expect(fee.fields().charge_amount).toBe('12.00')
  fee.turn(false)
  expect(fee.fields()).toEqual({})
})

test('a stored fee stands when the rules arrive, and a typed one stays within the amount', async () => {
  const { amount, fee } = feeOn('')
  amount.value = '100'
  fee.fill({ charge_id: 7, charge_amount: '3.00' })
  await vi.waitUntil(() => fee.description.value)
  expect(fee.fields()).toEqual({ charge_id: 7, charge_amount: '3.00' })
  await fee.followAccount({ charge_id: 0 })
  fee.type('150')
  expect(fee.fields()).toEqual({ charge_amount: '100' })
  amount.value = '40'
  expect(fee.fields()).toEqual({ charge_amount: '40' })
})

test("an account without a rule clears the previous account's fee, but none that the user gave", async () => {
  const { fee } = feeOn('1000')
  await fee.followAccount({ charge_id: 7 })
  await fee.followAccount({ charge_id: 0 })
  expect(fee.state.on).toBe(false)

  await fee.followAccount({ charge_id: 7 })
  fee.type('3')
  await fee.followAccount({ charge_id: 0 })
  expect(fee.fields()).toEqual({ charge_amount: '3' })

  fee.choose(7)
  await fee.followAccount({ charge_id: 0 })
  expect(fee.fields()).toEqual({ charge_amount: '6.00' })
})
