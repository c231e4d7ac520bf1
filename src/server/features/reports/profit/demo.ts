import { FinanceServiceUrl } from '@/domain/services'
import { demoStep } from '@/server/demo'

/** Reports store nothing. The attack test starts from these requests, whose fields it could not guess. */
export default [
  demoStep('finish', async ({ owner }) => {
    await owner.ok(FinanceServiceUrl, { action: 'GetProfitCategories', report_type: 'profit' })
    await owner.ok(FinanceServiceUrl, { action: 'GetProfitOverview', accounting_mode: 'accrual' })
    await owner.ok(FinanceServiceUrl, { action: 'GetProjectProfitOverview', accounting_mode: 'cash' })
  }),
]
