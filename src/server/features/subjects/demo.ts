import { CategoryServiceUrl } from '@/domain/services'
import { categories } from '@/server/db/tables/master-data'
import { demoStep } from '@/server/demo'

export default [
  demoStep('master data', async ({ owner, idOf }) => {
    const add = (category_type: string, category_name: string, parent_id = 0) =>
      owner.ok(CategoryServiceUrl, { action: 'BatchSaveCategory', category_type, category_name, parent_id })
    await add('incometype', '批发,门店零售,网店零售', idOf(categories, '销售收入'))
    await add('expendituretype', '物流运费,推广费,业务招待')
  }),
]
