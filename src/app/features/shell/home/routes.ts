import { definePages, page } from '@/app/core/pages'

const financeHub = page(() => import('./hubs/FinanceHubPage.vue'))
const stockHub = () => import('./hubs/StockHubPage.vue')

export default definePages({
  home: page(() => import('./home-tab/HomePage.vue')),
  function: page(() => import('./hubs/FunctionPage.vue')),
  stock: page(stockHub, { asTab: true }),
  erpManage: page(stockHub),
  finance: financeHub,
  financeManage: financeHub,
  mine: page(() => import('./mine-tab/MinePage.vue')),
  homeFunctionManage: page(() => import('./shortcuts/ShortcutEditorPage.vue')),
  homeFunctionSelect: page(() => import('./shortcuts/ShortcutChoicePage.vue')),
})
