import { definePages, page } from '@/app/core/pages'

const editorPage = () => import('./pages/TemplateEditorPage.vue')

export default definePages({
  erpPrintManage: page(() => import('./pages/PrintManagePage.vue')),
  erpPrintTemplateEditor: page(() => import('./pages/TemplateChooserPage.vue')),
  erpPrintTemplateLabelEditor: page(editorPage, { kind: 'barcode' }),
  erpPrintTemplateAssetLabelEditor: page(editorPage, { kind: 'assetLabel' }),
  erpPrintTemplateThermalEditor: page(editorPage, { kind: 'sales' }),
})
