/** What a user's new bills and lists start with, kept per user and book. */
import { DEFAULT_BOOK_SETTING, type BookSetting } from './book'
import { FIRST, initialValues, OFF, ON, SECOND, type Chosen } from './choice'

export const USER_CHOICES = {
  is_date_today: ON,
  is_need_invoice: OFF,
  /** A field is 1 entry time or 2 bill date; a type is 1 newest first or 2 oldest first. */
  account_sort_field: SECOND,
  account_sort_type: FIRST,
  total_flow_sort_field: SECOND,
  total_flow_sort_type: FIRST,
  /** 1 all counterparties, 2 customers for income and suppliers for expenditure. */
  payee_selector_type: FIRST,
}

export const NO_RECORDS = {
  income_category_id: 0,
  income_category_id2: 0,
  expenditure_category_id: 0,
  expenditure_category_id2: 0,
  paytype_id: 0,
  sponsor_id: 0,
  project_id: 0,
  department_id: 0,
}

export const NO_NAMES = {
  income_category_name: '',
  income_category_name2: '',
  expenditure_category_name: '',
  expenditure_category_name2: '',
  paytype_name: '',
  sponsor_name: '',
  project_name: '',
  department_name: '',
}

/** The default account's currency, as the account picker gives it. */
const NO_CURRENCY = { paytype_currency_name: '', paytype_currency_symbol: '' }

/** What is stored: records by id alone, 0 for none. */
export type UserDefaults = Chosen<typeof USER_CHOICES> & typeof NO_RECORDS

/** What the forms read: the user's defaults with their records' names, beside the book's settings. */
export type UserSetting = BookSetting & UserDefaults & typeof NO_NAMES & typeof NO_CURRENCY

export const INITIAL_USER_DEFAULTS: UserDefaults = { ...initialValues(USER_CHOICES), ...NO_RECORDS }

export const DEFAULT_USER_SETTING: UserSetting = {
  ...DEFAULT_BOOK_SETTING,
  ...INITIAL_USER_DEFAULTS,
  ...NO_NAMES,
  ...NO_CURRENCY,
}
