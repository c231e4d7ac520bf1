import { FinanceServiceUrl } from '@/domain/services'
import type { RandomOperations } from '@/server/testing/random-operation'

export default {
  operations: {
    emptyRecycleBin: ({ owner }) => owner.post(FinanceServiceUrl, { action: 'ClearFinanceFlowRecyclebin' }),
  },
} satisfies RandomOperations
