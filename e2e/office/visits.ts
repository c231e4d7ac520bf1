/*
 * Lists the approval and report pages with the parameters each opens with. Ids are looked up in
 * the demo data by template name, kind or status, so no record id is written out here, and option
 * lists and field contents are passed as JSON text.
 */
import { visits } from '../every-page/visits.ts'

export default visits((demo) => {
  // A template is found by its name, which must therefore exist in the demo data; id and name are
  // returned together for the pages opened with both.
  const template = (name: string) => ({
    module_id: demo.first('paperwork_templates', `name = '${name}'`).id,
    module_name: name,
  })
  const travel = template('出差')
  const weekly = template('周报')
  const optionList = JSON.stringify(['火车', '飞机', '汽车'].map((text) => ({ value: text, label: text })))
  const field = { field_title: '交通工具', control_type: 'checkbox', item_option: '火车,飞机' }

  return {
    workFlowManage: {},
    workFlowModuleList: {},
    workFlowModulePre: { module_id: travel.module_id },
    addWorkFlowModule: { module_id: travel.module_id },
    addWorkFlowContent: travel,
    workFlowList: travel,
    auditWorkFlowList: {},
    checkedWorkFlowList: {},
    workFlowDetail: {
      instance_id: demo.first('paperwork_entries', `template_id = ${travel.module_id} and status = 1`).id,
    },
    reportManage: {},
    reportModuleList: {},
    reportModulePre: { module_id: template('日报').module_id },
    addReportModule: {},
    addReportModuleItem: { pos_index: 0, item_content: JSON.stringify(field) },
    addReportContent: weekly,
    selectReportSigleClassify: { optionList },
    selectReportMultiClassify: { optionList, currentValue: '飞机' },
    reportList: weekly,
    reportDetail: { reportId: demo.first('paperwork_entries', `kind = 'report'`).id },
    reportStatistics: {},
  }
})
