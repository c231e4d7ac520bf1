import { expect, test } from 'vitest'
import { BASE_CURRENCY } from '@/domain/master-data'
import { CategoryServiceUrl, FinanceServiceUrl } from '@/domain/services'
import { useTestServer } from '@/server/testing'

const server = useTestServer()
const DOLLAR = {
  action: 'SaveCurrency',
  currency_name: '美元',
  currency_short: 'USD',
  currency_symbol: '$',
  exchange_rate: '7.1',
} as const

test('the account picker tells the stored currency of each shown account, which can then not be deleted', async () => {
  const owner = await server.register()
  const { currency_id } = await owner.ok(FinanceServiceUrl, DOLLAR)
  await owner.ok(FinanceServiceUrl, {
    action: 'SavePayType',
    paytype_name: '外汇',
    currency_id,
    exchange_rate: 1,
    sort_id: 1,
  })
  await owner.ok(FinanceServiceUrl, { action: 'SavePayType', paytype_name: '旧账户', status: 2 })

  const { CategoryList } = await owner.ok(CategoryServiceUrl, {
    action: 'GetCategoryList',
    category_type: 'paytype',
    is_selector: 1,
  })
  expect(CategoryList).toMatchObject([
    { category_name: '外汇', currency_name: '美元', currency_symbol: '$', exchange_rate: '7.1' },
    { category_name: '现金', currency_name: '', exchange_rate: '1' },
  ])
  expect(await owner.refused(FinanceServiceUrl, { action: 'DeleteCurrency', currency_id })).toContain('支付账户')
})

test('a rate is positive, and the base currency stays as it is', async () => {
  const owner = await server.register()
  const currency_id = BASE_CURRENCY.id
  expect(await owner.refused(FinanceServiceUrl, { ...DOLLAR, exchange_rate: '-7' })).toBe('币种汇率必须大于0')
  expect(await owner.refused(FinanceServiceUrl, { ...DOLLAR, currency_id })).toBe('本位币不能修改')
  const { CurrencyInfo } = await owner.ok(FinanceServiceUrl, { action: 'GetCurrencyInfo', currency_id })
  expect(CurrencyInfo.action_list).toEqual({ edit: '0', delete: '0' })
})
