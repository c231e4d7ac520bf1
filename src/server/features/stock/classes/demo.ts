import type { GoodsClassKind } from '@/domain/goods'
import { CategoryServiceUrl } from '@/domain/services'
import { demoStep } from '@/server/demo'
import { postedTree, type Outline } from './outline'

export default [
  demoStep('lists', async ({ owner }) => {
    const save = (category_type: GoodsClassKind, outline: Outline) =>
      owner.ok(CategoryServiceUrl, {
        action: 'SaveMultiCategory',
        category_type,
        category_list: JSON.stringify(postedTree(outline)),
      })
    await save('servicetype', { 配套服务: {} })
    await save('producttype', {
      茶叶: { 绿茶: { 龙井: {}, 碧螺春: {} }, 白茶: {} },
      坚果炒货: {},
      茶具电器: {},
      礼盒: {},
    })
  }),
]
