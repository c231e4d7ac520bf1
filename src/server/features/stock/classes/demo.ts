import type { GoodsClassKind } from '@/domain/goods'
import { CategoryServiceUrl } from '@/domain/services'
import { demoStep } from '@/server/demo'
import { postedTree, type Outline } from './outline'

export default [
  demoStep('lists', async ({ owner }) => {
    /** The class with which the book began becomes the first. */
    async function save(category_type: GoodsClassKind, outline: Outline) {
      const began = await owner.ok(CategoryServiceUrl, { action: 'GetMultiCategoryList', category_type })
      const [first, ...others] = postedTree(outline)
      const category_list = JSON.stringify([
        { ...first, category_id: began.MultiCategoryList[0]?.category_id },
        ...others,
      ])
      await owner.ok(CategoryServiceUrl, { action: 'SaveMultiCategory', category_type, category_list })
    }
    await save('servicetype', { 配套服务: {} })
    await save('producttype', {
      茶叶: { 绿茶: { 龙井: {}, 碧螺春: {} }, 白茶: {} },
      坚果炒货: {},
      茶具电器: {},
      礼盒: {},
    })
  }),
]
