import { workReportActions } from '@/protocol/office/work-reports'
import { listRights } from '@/server/engines/access'
import { versionOf, viewDocument } from '@/server/engines/documents'
import { action } from '@/server/http/action'
import { filedAnswers } from '../answers'
import { addReceivers } from '../audience'
import { addComment } from '../comments'
import { deleteEntry, fileEntry, REPORT } from '../entries'
import { markRead, reportFor, reportInfo, reportPage } from '../reports'
import { tallyReports } from '../tallies'
import { formFieldsOf } from '../template-fields'
import { getTemplate } from '../templates'

export const getReportForm = action(workReportActions.GetReportForm, {
  right: ({ report_id }) => [REPORT.module, report_id ? 'edit' : 'add'],
  run(caller, { module_id, report_id }) {
    const report = report_id ? reportFor(caller, report_id, 'edit') : undefined
    const template = getTemplate(caller.book, 'report', report?.templateId ?? module_id)
    const given = report ? filedAnswers(caller, report.id) : []
    return {
      ...(report && versionOf(caller.book, REPORT, report)),
      ReportForm: formFieldsOf(caller.book, template.id).map((field) => ({
        ...field,
        field_value: given.find(({ field_id }) => field_id === field.field_id)?.field_value ?? '',
      })),
    }
  },
})

export const saveReport = action(workReportActions.SaveReport, {
  right: ({ reportId }) => [REPORT.module, reportId ? 'edit' : 'add'],
  run(caller, form) {
    const stored = form.reportId ? reportFor(caller, form.reportId, 'edit') : undefined
    const report = fileEntry(caller, REPORT, stored, form)
    if (!stored) addReceivers(caller, report)
    return { reportId: report.id }
  },
})

export const getReportList = action(workReportActions.GetReportList, {
  right: listRights(REPORT.module),
  run: (caller, search) => ({ ReportList: reportPage(caller, search) }),
})

export const getReportInfo = action(workReportActions.GetReportInfo, {
  right: 'by record',
  run(caller, { reportId }) {
    const report = viewDocument(caller, REPORT, reportId)
    markRead(caller, report)
    return { ReportInfo: reportInfo(caller, report) }
  },
})

export const deleteReport = action(workReportActions.DeleteReport, {
  right: [REPORT.module, 'delete'],
  run: (caller, { reportId }) => deleteEntry(caller, REPORT, reportFor(caller, reportId, 'delete')),
})

export const saveReportMessage = action(workReportActions.SaveReportMessage, {
  right: 'by record',
  run: (caller, form) => addComment(caller, REPORT, form.reportId, form),
})

export const getReportStatistics = action(workReportActions.GetReportStatistics, {
  right: listRights('report_statistics'),
  run: ({ book }, search) => ({ StatisticsList: tallyReports(book, search) }),
})
