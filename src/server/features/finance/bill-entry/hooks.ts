import { addBillKinds, billCopied, billDetails, billSources, copiesBills } from '@/server/engines/bills'
import { copyGoodsLines, goodsLinesOf } from './goods-lines'
import { reimbursementPayment } from './reimbursement'
import { EXPENDITURE, INCOME } from './sides'

export default [
  addBillKinds(INCOME, EXPENDITURE),
  billSources.add(reimbursementPayment),
  billDetails.add(goodsLinesOf),
  copiesBills('收入', INCOME, INCOME.relations.writeOff),
  copiesBills('支出', EXPENDITURE, EXPENDITURE.relations.writeOff),
  billCopied.add(copyGoodsLines),
]
