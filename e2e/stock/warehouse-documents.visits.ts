import { visits } from '../every-page/visits.ts'

export default visits((demo) => {
  const [waiting, finished] = ['is_finished = 0', 'is_finished = 1']

  return {
    erpGoodsStockPan: {},
    addErpGoodsStockPan: { id: demo.first('stock_takes', waiting).id },
    erpGoodsStockPanDetail: { id: demo.first('stock_takes', finished).id },
    addErpCheckPan: { checkId: demo.first('stock_takes', finished).id },
    erpGoodsStockTransfer: {},
    addErpGoodsStockTransfer: { id: demo.first('stock_transfers', waiting).id },
    erpGoodsStockTransferDetail: { id: demo.first('stock_transfers', finished).id },
  }
})
