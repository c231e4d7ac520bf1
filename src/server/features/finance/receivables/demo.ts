import { M_BAD_TYPE, M_INCOME_RELATION_TYPE } from '@/domain/codes'
import { FinanceServiceUrl } from '@/domain/services'
import { accounts, categories, counterparties } from '@/server/db/tables/master-data'
import { demoStep, type Demo } from '@/server/demo'

/** A small debt is given up, and then paid after all: the bad debt goes to the recycle bin. */
async function collectLateDebt({ owner, idOf, daysAgo }: Demo) {
  const debt = { amount: 680, payee_id: idOf(counterparties, '杭州云栖酒店') }
  const category_id = idOf(categories, '销售收入')
  const { bill_id } = await owner.ok(FinanceServiceUrl, {
    action: 'SaveReceivable',
    ...debt,
    category_id,
    date: daysAgo(115),
    remark: '大堂试饮茶样',
  })

  const { bill_id: badId } = await owner.ok(FinanceServiceUrl, {
    action: 'SaveAccountBad',
    ...debt,
    bad_type: M_BAD_TYPE.Receive_Bad,
    date: daysAgo(9),
    remark: '对方经办人离职',
    cancellation_ids: String(bill_id),
    cancellation_amount: String(debt.amount),
  })
  await owner.ok(FinanceServiceUrl, { action: 'GetAccountBadInfo', badId })
  await owner.ok(FinanceServiceUrl, { action: 'DeleteAccountBad', badId })

  await owner.ok(FinanceServiceUrl, {
    action: 'SaveIncome',
    ...debt,
    category_id,
    date: daysAgo(4),
    remark: '补付茶样款',
    paytype_id: idOf(accounts, '工商银行'),
    relation_id: bill_id,
    relation_type: M_INCOME_RELATION_TYPE.Receivable,
  })
}

export default [demoStep('documents', collectLateDebt)]
