import { CategoryServiceUrl } from '@/domain/services'
import type { RandomOperations } from '@/server/testing/random-operation'

const category_type = 'incometype'

export default {
  operations: {
    /** The subject of every sale is merged into a new one, which then takes its name. */
    async mergeSubjects({ owner, subject }) {
      const save = { action: 'SaveCategory', category_type } as const
      const { category_id } = await owner.ok(CategoryServiceUrl, { ...save, category_name: '新科目' })
      const merge = { category_type, category_id: subject('销售收入'), to_category_id: category_id } as const
      await owner.ok(CategoryServiceUrl, { action: 'MergeCategory', ...merge })
      return owner.ok(CategoryServiceUrl, { ...save, category_id, category_name: '销售收入' })
    },
  },
} satisfies RandomOperations
