/** Printing asset labels, one run at a time. The label names the asset's holder as its user. */
import { readonly, ref } from 'vue'
import { postHttp } from '@/app/core/http'
import { accepted } from '@/app/core/replies'
import { beginAssetLabels, type AssetLabel } from '@/app/features/tools/printing'
import { showTip, showToast } from '@/app/platform/feedback'
import { AssetServiceUrl } from '@/domain/services'
import { isBlankOrZero } from '@/domain/values'
import type { AssetRow } from '@/protocol/assets/assets'

function labelOf({ asset_name, asset_no, employee_name, department_name }: AssetRow): AssetLabel {
  return { name: asset_name, no: asset_no, user: employee_name, department: department_name }
}

/** A list may have stood open for long, so the asset is read again; failing that, its row will do. */
async function presentLabelOf(row: AssetRow): Promise<AssetLabel> {
  const request = postHttp(AssetServiceUrl, { action: 'GetAssetInfo', assetId: row.id })
  return labelOf((await accepted(request, { tell: false }))?.AssetInfo ?? row)
}

export function useLabelPrinting() {
  const printing = ref(false)

  /** Stops at the first label that fails, and gives the reason. */
  async function printInTurn(assets: readonly AssetRow[], read: (asset: AssetRow) => AssetLabel | Promise<AssetLabel>) {
    printing.value = true
    try {
      const print = beginAssetLabels()
      for (const asset of assets) {
        const failure = await print(await read(asset))
        if (failure) return `打印失败：${failure}`
      }
      return undefined
    } finally {
      printing.value = false
    }
  }

  return {
    printing: readonly(printing),
    async printOne(asset: AssetRow) {
      if (printing.value) return
      if (isBlankOrZero(asset.asset_no)) showTip('资产编号为空，无法打印')
      else showTip((await printInTurn([asset], labelOf)) ?? '打印完成')
    },
    async printAll(assets: readonly AssetRow[]) {
      if (printing.value) return
      if (assets.length === 0) showToast('请先选择要打印的资产')
      else showToast((await printInTurn(assets, presentLabelOf)) ?? '批量打印完成')
    },
  }
}
