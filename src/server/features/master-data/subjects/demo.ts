import { CategoryServiceUrl } from '@/domain/services'
import { categories } from '@/server/db/tables/master-data'
import { demoStep } from '@/server/demo'

export default [
  demoStep('master data', async ({ owner, idOf }) => {
    const add = (category_type: string, category_name: string, parent_id = 0) =>
      owner.ok(CategoryServiceUrl, { action: 'BatchSaveCategory', category_type, category_name, parent_id })
    await add('incometype', '批发,门店零售,网店零售', idOf(categories, '销售收入'))
    await add('expendituretype', '物流运费,推广费,业务招待,广告费,打印耗材')

    const tidy = (action: 'MergeCategory' | 'MoveCategory', subject: string, target: string) =>
      owner.ok(CategoryServiceUrl, {
        action,
        category_type: 'expendituretype',
        category_id: idOf(categories, subject),
        to_category_id: idOf(categories, target),
      })
    await tidy('MergeCategory', '广告费', '推广费')
    await tidy('MoveCategory', '打印耗材', '办公费用')
  }),
]
