/** Three views of one store of settings. Every member's forms need them, so reading takes no right. */
import { eq } from 'drizzle-orm'
import type { Right } from '@/domain/permissions'
import { keysOf, pickKeys, withoutUndefined } from '@/domain/records'
import { ERP_BOOK_SETTINGS, ERP_FIXED_SETTINGS } from '@/domain/settings'
import { settingActions } from '@/protocol/settings'
import { companies } from '@/server/db/tables/access'
import { writeLog } from '@/server/engines/log'
import { bookSettings, saveBookSettings, userSettings } from '@/server/engines/settings'
import { action } from '@/server/http/action'

export const getBookSetting = action(settingActions.GetBookSetting, {
  right: 'none',
  run: ({ book }) => ({ BookSetting: bookSettings(book) }),
})

const CONFIGURE: Right = ['function_config', 'edit']

export const saveBookSetting = action(settingActions.SaveBookSetting, {
  // The currency switch stands on the account list, so whoever may open that list may turn it.
  right: (changes) =>
    keysOf(withoutUndefined(changes)).join() === 'is_multi_currency'
      ? [CONFIGURE, ['payment_account', 'show']]
      : CONFIGURE,
  run: ({ book }, changes) => saveBookSettings(book, changes),
})

export const getUserSetting = action(settingActions.GetUserSetting, {
  right: 'none',
  run: (caller) => ({ UserSetting: userSettings(caller) }),
})

export const getCompanyInfo = action(settingActions.GetCompanyInfo, {
  right: 'none',
  run: ({ book, company }) => ({
    CompanyInfo: {
      id: company.id,
      company_name: company.name,
      address: company.address,
      link_man: company.linkMan,
      tel: company.tel,
      email: company.email,
      invoice_title: company.invoiceTitle,
      duty_paragraph: company.dutyParagraph,
      ...ERP_FIXED_SETTINGS,
      ...pickKeys(bookSettings(book), ERP_BOOK_SETTINGS),
    },
  }),
})

export const saveCompanyInfo = action(settingActions.SaveCompanyInfo, {
  right: ['company_info', 'edit'],
  run(
    caller,
    { company_name: name, link_man: linkMan, tel, invoice_title: invoiceTitle, duty_paragraph: dutyParagraph, email },
  ) {
    caller.db
      .update(companies)
      .set({ name, linkMan, tel, invoiceTitle, dutyParagraph, email })
      .where(eq(companies.id, caller.company.id))
      .run()
    writeLog(caller, { operation: '修改', detail: `公司信息：${name}` })
  },
})
