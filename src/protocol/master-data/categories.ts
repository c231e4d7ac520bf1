/** The category service: lists kept by name, the trees of subjects and goods classes, and the accounts to pick. */
import { z } from 'zod'
import { MAX_CLASS_LEVEL } from '@/domain/class-tree'
import { GOODS_CLASS_KINDS } from '@/domain/goods'
import { CATEGORY_KINDS, SUBJECT_KINDS } from '@/domain/master-data'
import { CategoryServiceUrl } from '@/domain/services'
import { declareActions, reply, type Declared } from '../declare'
import { flag, id, json, oneOf, optionalId, requiredText, text } from '../fields'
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
  is_delete: 0
  child_data: CategoryNode[]
}

/** A node as the tree's editor sends it back. A new one has no id. */
export interface PostedClass {
  category_id: number | null
  category_name: string
  sort_id: number
  is_delete: boolean
  child_data?: PostedClass[]
}

const MALFORMED_TREE = { error: '分类数据不正确' }

function postedClasses(levelsLeft: number): z.ZodType<PostedClass[]> {
  if (levelsLeft === 0) return z.array(z.never({ error: '分类最多只有三级' }), MALFORMED_TREE)
  const node = {
    category_id: optionalId('分类'),
    category_name: text('分类名称', MAX_CATEGORY_NAME),
    sort_id: sortNumber(),
    is_delete: flag(),
    child_data: postedClasses(levelsLeft - 1).optional(),
  }
  return z.array(z.object(node, MALFORMED_TREE), MALFORMED_TREE)
}

const kind = oneOf(CATEGORY_KINDS, '分类类型')
const TREE_KINDS = [...SUBJECT_KINDS, ...GOODS_CLASS_KINDS] as const
/** Custom products have a tree for each template. */
const product_template_id = optionalId('产品模板')
const sourceAndTarget = z.object({
  category_type: oneOf(TREE_KINDS, '分类类型'),
  product_template_id,
  category_id: id('分类'),
  to_category_id: id('目标分类'),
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
    request: z.object({
      category_type: oneOf([...TREE_KINDS, 'productservicetype'], '分类类型'),
      product_template_id,
      is_selector: searchFields.is_selector,
    }),
    /** The second tree is that of the services, which "productservicetype" adds to that of the products. */
    reply: reply<{ MultiCategoryList: CategoryNode[]; MultiCategoryList2?: CategoryNode[] }>(),
  },
  SaveMultiCategory: {
    request: z.object({
      category_type: oneOf(GOODS_CLASS_KINDS, '分类类型'),
      product_template_id,
      category_list: json(postedClasses(MAX_CLASS_LEVEL), '分类数据'),
    }),
    reply: reply(),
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
  DeleteCategory: {
    request: z.object({
      category_id: id('分类'),
      category_type: oneOf([...CATEGORY_KINDS, ...GOODS_CLASS_KINDS], '分类类型'),
      product_template_id,
    }),
    reply: reply(),
  },
  MergeCategory: { request: sourceAndTarget, reply: reply() },
  MoveCategory: { request: sourceAndTarget, reply: reply() },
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
