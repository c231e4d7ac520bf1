/** What tells the three template editors apart. */
import type { Component } from 'vue'
import { showResult, showToast, showUnderWay } from '@/app/platform/feedback'
import { printAssetLabel, printLabel, printThermalOrder } from './jobs'
import { printerState } from './link/state'
import type { JobCallbacks } from './link/writer'
import AssetLabelPreview from './previews/AssetLabelPreview.vue'
import GoodsLabelPreview from './previews/GoodsLabelPreview.vue'
import ReceiptPreview from './previews/ReceiptPreview.vue'
import { SAMPLE_ASSET, SAMPLE_GOODS, SAMPLE_ORDER } from './previews/samples'
import { PRINT_NOTICE_MS } from './runs'
import { ASSET_LABEL_PARTS, LABEL_PARTS, RECEIPT_PARTS, type Draft, type TemplateKey } from './templates'

export type EditorKind = 'barcode' | 'assetLabel' | 'sales'

interface Editor {
  key: TemplateKey
  /** All but the name are sizes. */
  fields: [field: 'name' | 'width' | 'height', label: string][]
  parts: Record<string, string>
  /** The parts that cannot be switched off. */
  required?: { parts: string[]; message: string }
  preview: Component<{ template: Draft }>
  printTest(template: Draft): void
}

const LABEL_FIELDS: Editor['fields'] = [
  ['width', '标签宽度'],
  ['height', '标签高度'],
]

const LABEL_OUTCOMES: JobCallbacks = {
  onSuccess: () => showToast('打印测试完成'),
  onFail: (message) => showToast(`打印失败：${message}`),
}

export const EDITORS: Record<EditorKind, Editor> = {
  barcode: {
    key: 'blz_print_template_label',
    fields: LABEL_FIELDS,
    parts: LABEL_PARTS,
    preview: GoodsLabelPreview,
    printTest: (template) => printLabel({ ...template, data: SAMPLE_GOODS }, LABEL_OUTCOMES),
  },
  assetLabel: {
    key: 'blz_print_template_asset_label',
    fields: LABEL_FIELDS,
    parts: ASSET_LABEL_PARTS,
    required: { parts: ['name', 'no'], message: '资产名称和编号为必选项' },
    preview: AssetLabelPreview,
    printTest: (template) => printAssetLabel({ ...template, data: SAMPLE_ASSET }, LABEL_OUTCOMES),
  },
  sales: {
    key: 'blz_print_template_thermal',
    fields: [
      ['name', '模板名称'],
      ['width', '纸张宽度'],
    ],
    parts: RECEIPT_PARTS,
    preview: ReceiptPreview,
    printTest(templateConfig) {
      if (!printerState.connected) return showToast('请先连接蓝牙打印机')
      showUnderWay('正在打印...', PRINT_NOTICE_MS)
      printThermalOrder(SAMPLE_ORDER, {
        templateConfig,
        onSuccess: () => showResult('打印测试完成'),
        onFail: (message) => showToast(`打印失败：${message}`, PRINT_NOTICE_MS),
      })
    },
  },
}
