import { navigateTo } from '@/app/platform/navigation'
import { FLAT_CATEGORY_KINDS, type FlatCategoryKind } from '@/domain/master-data'
import type { CategoryRow } from '@/protocol/master-data/categories'

interface Titles {
  list: string
  form: string
  picker: string
}

const USUAL_TITLES: Titles = { list: '分类', form: '新增分类', picker: '来往单位分类' }

const TITLES: Record<FlatCategoryKind, Partial<Titles>> = {
  customertype: { list: '来往单位身份标签', form: '编辑来往单位身份标签', picker: '来往单位身份标签' },
  customergroup: { list: '来往单位分组', form: '编辑来往单位分组', picker: '来往单位分组' },
  shareholder: { list: '股东管理', form: '编辑股东管理' },
  channel_source: { list: '渠道管理', form: '编辑渠道' },
  assettype: { picker: '资产分类' },
  invoicetype: { picker: '发票类型' },
}

/** A page that is opened without a kind shows the first. */
export function kindOf(text: string | undefined): FlatCategoryKind {
  return FLAT_CATEGORY_KINDS.find((kind) => kind === text) ?? FLAT_CATEGORY_KINDS[0]
}

export function titlesOf(text: string | undefined): Titles {
  const kind = kindOf(text)
  return { ...USUAL_TITLES, ...(kind && TITLES[kind]) }
}

/** Without a row, for a new category. */
export function openCategoryForm(category_type: string, row?: CategoryRow) {
  return navigateTo('addCommonClassify', {
    category_type,
    category_id: row?.category_id ?? 0,
    category_name: row?.category_name ?? '',
  })
}
