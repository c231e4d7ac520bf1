/** Three views of one store of settings. Every member's forms need them, so reading takes no right. */
import { pickKeys } from '@/domain/records'
import { ERP_BOOK_SETTINGS, ERP_FIXED_SETTINGS } from '@/domain/settings'
import { settingActions } from '@/protocol/settings'
import { bookSettings, userSettings } from '@/server/engines/settings'
import { action } from '@/server/http/action'

export const getBookSetting = action(settingActions.GetBookSetting, {
  right: 'none',
  run: ({ book }) => ({ BookSetting: bookSettings(book) }),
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
