/** A page of the book's settings. It loads them all and saves its own, whether or not they are in sight. */
import { reactive } from 'vue'
import { postHttp } from '@/app/core/http'
import { canEdit } from '@/app/core/permissions'
import { useForm } from '@/app/ui/form/use-form'
import { pickKeys } from '@/domain/records'
import { UserServiceUrl } from '@/domain/services'
import { DEFAULT_BOOK_SETTING, PAGE_SETTINGS, type BookSetting, type GoodsSharing } from '@/domain/settings'
import type { RequestOf } from '@/protocol/declare'
import type { settingActions } from '@/protocol/company/settings'

type BookValues = BookSetting & GoodsSharing

export function useBookSettings(
  name: keyof typeof PAGE_SETTINGS,
  furtherFields?: (values: BookValues, loaded: BookValues) => RequestOf<typeof settingActions.SaveBookSetting>,
) {
  const values = reactive<BookValues>({
    ...DEFAULT_BOOK_SETTING,
    product_zt: '',
    product_share_zt_list_1: [],
    product_share_zt_list_2: [],
  })
  let loaded: BookValues = { ...values }
  const form = useForm({
    load: {
      request: () => postHttp(UserServiceUrl, { action: 'GetBookSetting' }),
      fill({ BookSetting }) {
        loaded = structuredClone(BookSetting)
        Object.assign(values, BookSetting)
      },
    },
    save: () =>
      postHttp(UserServiceUrl, {
        action: 'SaveBookSetting',
        ...pickKeys(values, PAGE_SETTINGS[name]),
        ...furtherFields?.(values, loaded),
      }),
    success: '保存成功',
    isRepeatable: true,
    changes: ['settings'],
    // The forms read these from the records that the home tab stores.
    emits: [['Home_Page_Refresh', { return_type: 'refresh' }]],
  })
  return { form, values, readOnly: !canEdit('function_config') }
}
