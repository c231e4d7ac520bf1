import { CategoryServiceUrl } from '@/domain/services'
import { demoStep } from '@/server/demo'

const CATEGORIES = {
  customertype: '物流商,房东',
  customergroup: '杭州本地,外地,线上渠道',
  shareholder: '林远舟,许清和',
  channel_source: '门店,网店,老客户介绍',
}

export default [
  demoStep('lists', async ({ owner }) => {
    for (const [category_type, category_name] of Object.entries(CATEGORIES)) {
      await owner.ok(CategoryServiceUrl, { action: 'BatchSaveCategory', category_type, category_name })
    }
  }),
]
