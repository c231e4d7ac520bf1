import { CategoryServiceUrl } from '@/domain/services'
import type { RandomOperations } from '@/server/testing/random-operation'

const TRADES = { incometype: '销售收入', expendituretype: '采购支出' }

export default {
  operations: {
    /** The subject of every sale, or of every purchase, is merged into a new one, which then takes its name. */
    async mergeSubjects({ owner, subject }, dice) {
      const category_type = dice.oneIn(2) ? 'incometype' : 'expendituretype'
      const category_name = TRADES[category_type]
      const save = { action: 'SaveCategory', category_type } as const
      const { category_id } = await owner.ok(CategoryServiceUrl, { ...save, category_name: '新科目' })
      const merge = { category_type, category_id: subject(category_name), to_category_id: category_id } as const
      await owner.ok(CategoryServiceUrl, { action: 'MergeCategory', ...merge })
      return owner.ok(CategoryServiceUrl, { ...save, category_id, category_name })
    },
  },
} satisfies RandomOperations
