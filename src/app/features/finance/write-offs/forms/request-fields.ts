/** Of the values that bill forms share, a write-off sends only these: the rest comes from its items. */
import { fieldsOf, type BillValues } from '@/app/features/finance/bill-entry'
import { pickKeys } from '@/domain/records'

export const commonFields = (values: BillValues) =>
  pickKeys(fieldsOf(values), ['date', 'sponsor_id', 'sponsor_name', 'department_id', 'department_name', 'remark'])

export const subjectFields = (values: BillValues) =>
  pickKeys(fieldsOf(values), ['category_id', 'category_name', 'category_id2', 'category_name2'])
