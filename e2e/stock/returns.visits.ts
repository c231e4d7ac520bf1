import { visits } from '../every-page/visits.ts'

export default visits(() => ({
  selectCompleteSalesOrder: {},
  selectCompletePurchaseOrder: {},
}))
