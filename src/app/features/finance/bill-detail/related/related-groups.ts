/** The tab "关联数据" of an income or expenditure. The back end fills only the fields that fit the bill. */
import { cardGroup, isLinked, nestedGroup, type CardGroup } from '@/app/ui/detail/cards'
import type { BillExtras } from '@/protocol/finance/bill-detail'
import { orderAndAssetGroups } from './order-groups'
import { CARD } from './related-cards'

function incomeGroups(bill: BillExtras): CardGroup[] {
  const { relation_prereceivable_hg_receivable: byAdvance, relation_receivable_hg_payable: byPayables } = bill
  return [
    cardGroup('关联应收款', bill.relation_receivable, CARD.receivable),
    cardGroup('关联应收款', bill.relation_receivable_list, CARD.receivable),
    cardGroup('关联收回应收款', bill.relation_cancellations, CARD.collectedReceivable),
    cardGroup('关联预收款', bill.relation_prereceivable, CARD.advanceReceipt),
    cardGroup('关联预收款列表', bill.relation_prereceivable_list, CARD.usedAdvance),
    nestedGroup('预收款对冲应收款明细', [
      cardGroup('关联预收款', byAdvance?.prereceivable_list, CARD.offsetAdvanceReceipt),
      cardGroup('关联收回应收款', byAdvance?.receivable_list, CARD.offsetReceivable),
    ]),
    nestedGroup(
      '应收款对冲应付款',
      byPayables?.receivable_list.length
        ? [
            cardGroup('关联收回应收款', byPayables.receivable_list, CARD.offsetReceivable),
            cardGroup('关联支出单', byPayables.expenditure_list, CARD.expenditure),
          ]
        : [],
    ),
  ]
}

function expenditureGroups(bill: BillExtras): CardGroup[] {
  const { relation_prepayable_hg_payable: byAdvance, relation_receivable_hg_payable2: byReceivables } = bill
  const byPettyCash = isLinked(bill.relation_pettycash) && bill.cancellation_pettchcash_list?.length
  return [
    cardGroup('关联报销', bill.relation_reimbursement, CARD.reimbursement),
    cardGroup('关联报销', bill.relation_reimbursement_list, CARD.reimbursement),
    cardGroup('抵消关联支出', bill.relation_expenditure, CARD.cancelledExpenditure),
    cardGroup('关联偿还应付款', bill.relation_cancellations2, CARD.repaidPayable),
    cardGroup('关联应付款', bill.relation_payable, CARD.payable),
    cardGroup('关联应付款', bill.relation_payable_list, CARD.listedPayable),
    cardGroup('关联预付款', bill.relation_prepayable, CARD.advancePayment),
    nestedGroup('预付款对冲应付款', [
      cardGroup('关联预付款', byAdvance?.prepayable_list, CARD.advancePayment),
      cardGroup('关联偿还应付款', byAdvance?.payable_list, CARD.prepaidPayable),
    ]),
    nestedGroup('应收款对冲应付款', [
      cardGroup('关联偿还应付款', byReceivables?.payable_list, CARD.offsetPayable),
      cardGroup('关联收入账单', byReceivables?.income_list, CARD.income),
    ]),
    cardGroup('关联备用金', bill.relation_pettycash, CARD.pettyCashUse),
    nestedGroup(
      '备用金对冲应付款',
      byPettyCash
        ? [
            cardGroup('关联核销备用金', bill.cancellation_pettchcash_list, CARD.usedPettyCash),
            cardGroup('关联对冲应付款', bill.cancellation_payable_list, CARD.prepaidPayable),
          ]
        : [],
    ),
  ]
}

export function relatedGroups(bill: BillExtras): CardGroup[] {
  return [...incomeGroups(bill), ...expenditureGroups(bill), ...orderAndAssetGroups(bill)]
}
