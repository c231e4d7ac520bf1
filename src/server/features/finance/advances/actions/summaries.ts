import { advanceKindOf } from '@/domain/advance-kinds'
import { M_FLOW_TYPE, type FlowType } from '@/domain/codes'
import { advanceListActions as actions } from '@/protocol/finance/advance-lists'
import { counterpartySummary, groupSummary, projectSummary, rightsToList } from '@/server/features/finance/receivables'
import { action } from '@/server/http/action'

const { PreReceivable, PrePayable } = M_FLOW_TYPE

const itemsOf = (flowType: FlowType, request: { category_id: number }) =>
  advanceKindOf(flowType, request.category_id).itemKind

const byCounterparty = (declaration: typeof actions.GetPrePayableCustomerList, flowType: FlowType) =>
  action(declaration, {
    right: (request) => rightsToList(itemsOf(flowType, request)),
    run: (caller, request) => counterpartySummary(caller, itemsOf(flowType, request), request),
  })

const byProject = (declaration: typeof actions.GetPrePayableProjectList, flowType: FlowType) =>
  action(declaration, {
    right: (request) => rightsToList(itemsOf(flowType, request)),
    run: (caller, request) => projectSummary(caller, itemsOf(flowType, request), request),
  })

const byGroup = (declaration: typeof actions.GetPrePayableGroupList, flowType: FlowType) =>
  action(declaration, {
    right: (request) => rightsToList(itemsOf(flowType, request)),
    run: (caller, request) => groupSummary(caller, itemsOf(flowType, request), request),
  })

export const getPreReceivableCustomerList = byCounterparty(actions.GetPreReceivableCustomerList, PreReceivable)
export const getPreReceivableProjectList = byProject(actions.GetPreReceivableProjectList, PreReceivable)
export const getPreReceivableGroupList = byGroup(actions.GetPreReceivableGroupList, PreReceivable)

export const getPrePayableCustomerList = byCounterparty(actions.GetPrePayableCustomerList, PrePayable)
export const getPrePayableProjectList = byProject(actions.GetPrePayableProjectList, PrePayable)
export const getPrePayableGroupList = byGroup(actions.GetPrePayableGroupList, PrePayable)
