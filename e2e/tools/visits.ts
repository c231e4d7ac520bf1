import { visits } from '../every-page/visits.ts'

export default visits(() => ({
  commonSelectPayType: {},
  commonSelectSigleBillClassify: { classify_type: 2 },
  commonSelectMultiBillClassify: { classify_type: 2 },
  commonSelectSponsor: {},
  commonSelectSponsorPetty: {},
  commonSelectCustomer: {},
  commonSelectProject: {},
  commonSelectDepartment: {},
  commonSelectRole: {},
  commonSelectMultiWorker: {},
  commonSelectMultiBook: {},
  commonSelectMultiWorkerGroup: {},
  commonSelectMultiCustomer: {},
  commonSelectMultiProject: {},
  commonSelectMultiDepartment: {},
  erpPrintManage: {},
  erpPrintTemplateEditor: {},
  erpPrintTemplateLabelEditor: {},
  erpPrintTemplateAssetLabelEditor: {},
  erpPrintTemplateThermalEditor: {},
}))
