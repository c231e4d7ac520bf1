import { addBillKinds, billDetails, billSources } from '@/server/engines/bills'
import { goodsLinesOf } from './goods-lines'
import { reimbursementPayment } from './reimbursement'
import { EXPENDITURE, INCOME } from './sides'

export default [addBillKinds(INCOME, EXPENDITURE), billSources.add(reimbursementPayment), billDetails.add(goodsLinesOf)]
