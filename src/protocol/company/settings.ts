import { z } from 'zod'
import { decimal } from '@/domain/money'
import { keysOf, recordOf } from '@/domain/records'
import { UserServiceUrl } from '@/domain/services'
import {
  BOOK_CHOICES,
  NO_NAMES,
  NO_RECORDS,
  USER_CHOICES,
  type BookSetting,
  type Choice,
  type CompanyInfo,
  type GoodsSharing,
  type UserSetting,
} from '@/domain/settings'
import { declareActions, reply, type Declared } from '../declare'
import { blankable, decimalText, id, integer, json, oneOf, optionalId, requiredText, text } from '../fields'

type ChoiceFields<Table extends Record<string, Choice>> = {
  [Key in keyof Table]: z.ZodType<Table[Key]['initial'], string | number>
}

function choiceFields<Table extends Record<string, Choice>>(table: Table): ChoiceFields<Table>
function choiceFields(table: Record<string, Choice>) {
  return Object.fromEntries(Object.entries(table).map(([key, { values }]) => [key, oneOf(values, '设置值')]))
}

const LAST_DUPLICATE_CRITERION = 7
const WHOLE_PERCENT = 100

const unsigned = (label: string) =>
  decimalText(label).refine((value) => decimal(value).gte(0), { error: `${label}不能小于0` })
const orZero = (label: string) => blankable(unsigned(label)).transform((value) => value ?? '0')
/** A list that is stored, and answered, as JSON text. */
const listText = (entry: z.ZodType, label: string) =>
  blankable(json(z.array(entry, { error: `${label}不正确` }), label)).transform((list) => JSON.stringify(list ?? []))
const bookIds = blankable(
  json(z.array(z.object({ id: id('账套') }), { error: '共享账套不正确' }), '共享账套'),
).transform((list) => list?.map((book) => book.id) ?? [])
const percentage = (label: string) =>
  orZero(label).refine((value) => decimal(value).lte(WHOLE_PERCENT), { error: `${label}不能大于100%` })

const bookSettingFields = z.object({
  ...choiceFields(BOOK_CHOICES),
  duplicate_bill_judgment: listText(integer('判断依据', { min: 0, max: LAST_DUPLICATE_CRITERION }), '判断依据'),
  commission_amount: orZero('提成金额'),
  commission_rate: percentage('提成比例'),
  commission_rule: listText(z.object({ price: unsigned('销售金额'), ratio: percentage('提成比例') }), '提成规则'),
  product_zt: optionalId('默认账套'),
  product_share_zt_list_1: bookIds,
  product_share_zt_list_2: bookIds,
})

const UNUSED_SUBJECTS = [
  'stock_income_category_id',
  'stock_income_category_id2',
  'stock_expenditure_category_id',
  'stock_expenditure_category_id2',
] as const

/** The names are not stored: they are looked up whenever the defaults are read. */
const userSettingFields = z.object({
  ...choiceFields(USER_CHOICES),
  ...recordOf(keysOf(NO_RECORDS), () => optionalId().transform((chosen) => chosen ?? 0)),
  ...recordOf(keysOf(NO_NAMES), () => text('名称')),
  ...recordOf(UNUSED_SUBJECTS, () => blankable(oneOf([0], '库存科目'))),
})

export const settingActions = declareActions(UserServiceUrl, {
  GetBookSetting: { request: z.object({}), reply: reply<{ BookSetting: BookSetting & GoodsSharing }>() },
  /** A setting that is not sent stays as it is. */
  SaveBookSetting: { request: bookSettingFields.partial(), reply: reply() },
  GetUserSetting: { request: z.object({}), reply: reply<{ UserSetting: UserSetting & GoodsSharing }>() },
  /** A default that is not sent stays as it is; a blank or 0 id clears one. */
  SaveUserSetting: { request: userSettingFields.partial(), reply: reply() },
  GetCompanyInfo: { request: z.object({}), reply: reply<{ CompanyInfo: CompanyInfo }>() },
  SaveCompanyInfo: {
    /** A field that is not sent stays as it is. */
    request: z.object({
      company_name: requiredText('公司名称'),
      link_man: text('联系人', 50).optional(),
      tel: text('联系电话', 30).optional(),
      invoice_title: text('发票抬头', 100).optional(),
      duty_paragraph: text('发票代码', 30).optional(),
      email: text('电子邮箱', 100).optional(),
    }),
    reply: reply(),
  },
})

declare module '../declare' {
  interface UserService extends Declared<typeof settingActions> {}
}
