import { FinanceServiceUrl } from '@/domain/services'
import { accounts, feeRules } from '@/server/db/tables/master-data'
import { demoStep } from '@/server/demo'

const RULES = [
  { charge_name: '支付宝收款', charge_rate: '0.6' },
  { charge_name: '微信商户收款', charge_rate: '0.38' },
  { charge_name: '借记卡刷卡', charge_rate: '0.5', is_advance: 1, max_amount: 20, min_amount: '0.1' },
  { charge_name: '过期的优惠费率', charge_rate: '0.2' },
]
const DEFAULTS = { 支付宝: '支付宝收款', 微信: '微信商户收款' }

export default [
  demoStep('master data', async ({ owner, idOf }) => {
    for (const rule of RULES) await owner.ok(FinanceServiceUrl, { action: 'SavePayTypeCharge', ...rule })
    await owner.ok(FinanceServiceUrl, { action: 'DeletePayTypeCharge', charge_id: idOf(feeRules, '过期的优惠费率') })
    for (const [account, rule] of Object.entries(DEFAULTS)) {
      const setting = { paytype_id: idOf(accounts, account), charge_id: idOf(feeRules, rule) }
      await owner.ok(FinanceServiceUrl, { action: 'SavePayTypeChargeSetting', ...setting })
    }
  }),
]
