import { definePages, page } from '@/app/core/pages'
import type { MayTake } from '@/app/platform/address'
import type { TemplateField } from '@/protocol/office/paperwork'

type OfTemplate = MayTake<'module_id' | 'module_name'>
type Designing = MayTake<'module_id' | 'copy_from_module_id'>
/** A stored template, or else one that is being designed, as JSON text. */
type Previewing = MayTake<'module_id' | 'previewData'>

declare module '@/app/platform/address' {
  interface PageQueries {
    addWorkFlowModule: Designing
    addReportModule: Designing
    workFlowModulePre: Previewing
    reportModulePre: Previewing
    addWorkFlowContent: OfTemplate & MayTake<'instance_id'>
    addReportContent: OfTemplate & MayTake<'reportId'>
    workFlowList: OfTemplate & MayTake<'is_off'>
    auditWorkFlowList: MayTake<'module_id'>
    checkedWorkFlowList: MayTake<'module_id'>
    reportList: OfTemplate & MayTake<'is_off'>
    workFlowDetail: Takes<'instance_id'>
    reportDetail: Takes<'reportId'>
  }
}

/** The options are JSON text of a list of `value` and `label`. */
type Choosing = MayTake<'optionList' | 'currentValue' | 'returnType'>

declare module '@/app/ui/picker/channel' {
  interface PickerPages {
    addReportModuleItem: {
      query: { pos_index: number; item_content: string }
      answer: { return_type: 'field_item'; field: TemplateField }
    }
    selectReportSigleClassify: {
      query: Choosing
      answer: { return_type: string; selectedValue: string; selectedLabel: string }
    }
    selectReportMultiClassify: { query: Choosing; answer: { return_type: string; field_value: string } }
  }
}

const approval = { kind: 'approval' } as const
const report = { kind: 'report' } as const

const hub = () => import('./hub/PaperworkHub.vue')
const templateList = () => import('./templates/TemplateList.vue')
const preview = () => import('./templates/TemplatePreview.vue')
const form = () => import('./form/EntryForm.vue')

export default definePages({
  workFlowManage: page(hub, approval),
  reportManage: page(hub, report),
  workFlowModuleList: page(templateList, approval),
  reportModuleList: page(templateList, report),
  workFlowModulePre: page(preview, approval),
  reportModulePre: page(preview, report),
  addWorkFlowModule: page(() => import('./designer/ApprovalDesigner.vue')),
  addReportModule: page(() => import('./designer/ReportDesigner.vue')),
  addReportModuleItem: page(() => import('./designer/FieldEditor.vue')),
  addWorkFlowContent: page(form, approval),
  addReportContent: page(form, report),
  selectReportSigleClassify: page(() => import('./form/OptionPicker.vue')),
  selectReportMultiClassify: page(() => import('./form/OptionsPicker.vue')),
  workFlowList: page(() => import('./lists/MyRequests.vue')),
  auditWorkFlowList: page(() => import('./lists/WaitingRequests.vue')),
  checkedWorkFlowList: page(() => import('./lists/DecidedRequests.vue')),
  reportList: page(() => import('./lists/ReportsPage.vue')),
  reportStatistics: page(() => import('./lists/ReportStatistics.vue')),
  workFlowDetail: page(() => import('./detail/RequestDetail.vue')),
  reportDetail: page(() => import('./detail/ReportDetail.vue')),
})
