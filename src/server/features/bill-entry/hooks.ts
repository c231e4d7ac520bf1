import { addBillKinds } from '@/server/engines/bills'
import { EXPENDITURE, INCOME } from './sides'

export default [addBillKinds(INCOME, EXPENDITURE)]
