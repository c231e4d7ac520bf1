import { today } from '@/domain/dates'
import { FinanceServiceUrl } from '@/domain/services'
import { demoStep } from '@/server/demo'

/** Reports store nothing. The attack test starts from this request, whose fields it could not guess. */
export default [
  demoStep('finish', async ({ owner }) => {
    const [year = '', month = ''] = today().split('-')
    await owner.ok(FinanceServiceUrl, { action: 'GetFinanceCalendar', year, month })
  }),
]
