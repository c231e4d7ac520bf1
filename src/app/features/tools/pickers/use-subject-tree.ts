import { postHttp } from '@/app/core/http'
import { usePage } from '@/app/platform/page'
import { usePickerList } from '@/app/ui/picker/use-picker-list'
import { toCode } from '@/domain/codes'
import { CategoryServiceUrl } from '@/domain/services'
import { SUBJECT_SIDE } from './answers'
import { SUBJECT_SIDES } from './subject'

/** What both subject pickers start with: the side that the query names, its title and its tree. */
export function useSubjectTree() {
  const page = usePage<'commonSelectSigleBillClassify' | 'commonSelectMultiBillClassify'>()
  const side = SUBJECT_SIDES[toCode(SUBJECT_SIDE, page.query.classify_type) ?? SUBJECT_SIDE.expenditure]
  page.setTitle(side.title)
  const picker = usePickerList({
    paged: false,
    load: () =>
      postHttp(CategoryServiceUrl, { action: 'GetMultiCategoryList', category_type: side.kind, is_selector: 1 }),
    rows: (reply) => reply.MultiCategoryList,
    reloadOn: ['refresh_bill_classify'],
  })
  return { side, picker }
}
