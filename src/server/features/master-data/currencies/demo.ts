import { FinanceServiceUrl } from '@/domain/services'
import { demoStep } from '@/server/demo'

const CURRENCIES = [
  { currency_name: '美元', currency_short: 'USD', currency_symbol: '$', exchange_rate: '7.12' },
  { currency_name: '港币', currency_short: 'HKD', currency_symbol: 'HK$', exchange_rate: '0.915' },
]

export default [
  demoStep('master data', async ({ owner }) => {
    for (const currency of CURRENCIES) await owner.ok(FinanceServiceUrl, { action: 'SaveCurrency', ...currency })
  }),
]
