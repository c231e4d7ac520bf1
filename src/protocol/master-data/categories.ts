/** The category service: the lists that the user keeps by name, the two subject trees, and the accounts to pick. */
import { z } from 'zod'
import { CATEGORY_KINDS, SUBJECT_KINDS } from '@/domain/master-data'
import { CategoryServiceUrl } from '@/domain/services'
import { declareActions, reply, type Declared } from '../declare'
import { id, json, oneOf, optionalId, requiredText } from '../fields'
import { searchFields, sortNumber } from './records'

export const MAX_CATEGORY_NAME = 50

/** What a row of the type "paytype" has besides. */
export interface AccountTerms {
  currency_name: string
  currency_symbol: string
  exchange_rate: string
  /** The account's default fee rule, or 0. */
  charge_id: number
}

export interface CategoryRow extends Partial<AccountTerms> {
  id: number
  category_id: number
  category_name: string
  sort_id: number
  child_count: number
  is_sys: 0 | 1
}

export interface CategoryNode {
  category_id: number
  category_name: string
  sort_id: number
  child_data: CategoryNode[]
}

const kind = oneOf(CATEGORY_KINDS, '分类类型')
const subjectAndTarget = z.object({
  category_type: oneOf(SUBJECT_KINDS, '分类类型'),
  category_id: id('科目'),
  to_category_id: id('目标科目'),
})
const MALFORMED = { error: '排序数据不正确' }

export const categoryActions = declareActions(CategoryServiceUrl, {
  GetCategoryList: {
    request: z.object({
      ...searchFields,
      category_type: oneOf([...CATEGORY_KINDS, 'paytype'], '分类类型'),
      parent_id: optionalId('上级科目'),
    }),
    reply: reply<{ CategoryList: CategoryRow[] }>(),
  },
  GetMultiCategoryList: {
    request: z.object({ category_type: oneOf(SUBJECT_KINDS, '分类类型'), is_selector: searchFields.is_selector }),
    reply: reply<{ MultiCategoryList: CategoryNode[] }>(),
  },
  SaveCategory: {
    request: z.object({
      category_id: optionalId('分类'),
      category_type: kind,
      category_name: requiredText('分类名称', MAX_CATEGORY_NAME),
      parent_id: optionalId('上级科目'),
      /** The forms always send 0: a new category goes last and a renamed one keeps its place. */
      sort_id: optionalId('排序'),
    }),
    reply: reply<{ category_id: number }>(),
  },
  BatchSaveCategory: {
    request: z.object({
      category_type: kind,
      category_name: requiredText('分类内容', 20_000),
      parent_id: optionalId('上级科目'),
    }),
    reply: reply(),
  },
  DeleteCategory: { request: z.object({ category_id: id('分类'), category_type: kind }), reply: reply() },
  MergeCategory: { request: subjectAndTarget, reply: reply() },
  MoveCategory: { request: subjectAndTarget, reply: reply() },
  /** Orders categories or departments: the ids alone tell which. */
  SaveSort: {
    request: z.object({
      sort_data: json(z.array(z.object({ id: id(), sort_id: sortNumber() }, MALFORMED), MALFORMED), '排序数据'),
    }),
    reply: reply(),
  },
})

declare module '../declare' {
  interface CategoryService extends Declared<typeof categoryActions> {}
}
