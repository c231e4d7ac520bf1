import { visits } from '../every-page/visits.ts'

export default visits((demo) => ({
  about: {},
  appVersionLog: {},

  registerProtocol: {},
  userPrivacy: {},
  commonProtocol: { call_alias: 'personProtocol' },

  customerService: {},

  opinionManage: {},
  opinionDetail: { feedback_id: demo.feedback.id },
  addOpinion: {},

  helpManage: {},
  helpArticleManage: { id: 2, ids: '1,2,3', index: 1 },
  helpDocument: {},

  home: {},
  function: {},
  stock: {},
  erpManage: {},
  finance: {},
  financeManage: {},
  mine: {},
  homeFunctionManage: {},
  homeFunctionSelect: {},

  noticeManage: {},
  noticeDetail: { messageId: demo.notice.id },
}))
