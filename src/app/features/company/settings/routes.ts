import { definePages, page } from '@/app/core/pages'
import type { CommissionTier } from '@/domain/commission'

declare module '@/app/ui/picker/channel' {
  interface PickerPages {
    editErpCommissionRule: {
      /** `rules` is JSON text of the tiers as they stand. */
      query: { settleType2: number; rules: string }
      answer: { return_type: 'commission_rule'; rules: CommissionTier[] }
    }
  }
}

export default definePages({
  systemManage: page(() => import('./hubs/SettingsHub.vue')),
  functionSetManage: page(() => import('./hubs/FunctionSettingsHub.vue')),
  toolsManage: page(() => import('./hubs/ToolsPage.vue')),
  defaultSetManage: page(() => import('./defaults/DefaultsPage.vue')),
  functionDataSetManage: page(() => import('./book/DataSettings.vue')),
  functionVoucherRuleSetManage: page(() => import('./book/NumberingSettings.vue')),
  functionFinanceSetManage: page(() => import('./book/FinanceSettings.vue')),
  functionSortSetManage: page(() => import('./book/SortSettings.vue')),
  functionOverallSetManage: page(() => import('./book/OverallSettings.vue')),
  functionErpSetManage: page(() => import('./stock/StockSettings.vue')),
  editErpCommissionRule: page(() => import('./stock/TierEditor.vue')),
})
