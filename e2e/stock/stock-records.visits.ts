/*
 * Opens the stock balance, flow and warning pages without parameters.
 */
import { visits } from '../every-page/visits.ts'

export default visits(() => ({ erpGoodsStockBalance: {}, erpGoodsStockFlow: {}, erpGoodsWarn: {} }))
