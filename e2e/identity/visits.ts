/*
 * Maps account pages to the parameters they open with; login instead gets a function that opens
 * switchAccount and taps through to adding another account.
 */
import { visits } from '../every-page/visits.ts'
import type { App } from '../support/index.ts'

async function linkAnotherAccount(app: App) {
  await app.open('switchAccount')
  await app.tap('添加账户')
}

export default visits(() => ({
  registerCompany: {},
  forgetPassword: {},
  changePassword: {},
  changeBindTel: {},
  cancellationAccount: {},

  secureLoginManage: {},
  digitalPasswordLogin: { digital_type: 1 },
  fingerprintLogin: {},

  login: linkAnotherAccount,

  me_center: {},
  editorCompanyName: {},
  switchAccount: {},

  pcLogin: {},
}))
