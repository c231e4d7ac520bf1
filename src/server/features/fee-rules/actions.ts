import { fromCents } from '@/domain/money'
import { feeRuleActions, type FeeRuleRow } from '@/protocol/fee-rules'
import { inBook } from '@/server/db/book'
import { containing, pageOf } from '@/server/db/search'
import { feeRules } from '@/server/db/tables/master-data'
import { action } from '@/server/http/action'

function toRow(rule: typeof feeRules.$inferSelect): FeeRuleRow {
  return {
    id: rule.id,
    charge_name: rule.name,
    charge_rate: rule.rate,
    is_advance: rule.isAdvanced ? 1 : 0,
    cumulative_amount: fromCents(rule.fixedAmount),
    max_amount: fromCents(rule.maxAmount),
    min_amount: fromCents(rule.minAmount),
    add_time: rule.createdAt,
  }
}

export const getPayTypeChargeList = action(feeRuleActions.GetPayTypeChargeList, {
  // Every money form offers the rules.
  right: 'none',
  run({ book }, { keyword, ...paging }) {
    const { limit, offset } = pageOf(paging)
    const matching = inBook(book, feeRules, containing(keyword, feeRules.name))
    const rules = book.db.select().from(feeRules).where(matching).orderBy(feeRules.id).limit(limit).offset(offset).all()
    return { PayTypeChargeList: rules.map(toRow) }
  },
})
