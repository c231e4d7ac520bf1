/** The plain operations on the master data, which engines and features alike look up. */
import { bookRecords } from './book'
import { accounts, categories, counterparties, currencies, departments, projects } from './tables/master-data'

export const accountRecords = bookRecords(accounts, '支付账户')
export const categoryRecords = bookRecords(categories, '分类')
export const counterpartyRecords = bookRecords(counterparties, '来往单位')
export const currencyRecords = bookRecords(currencies, '币种')
export const departmentRecords = bookRecords(departments, '部门')
export const projectRecords = bookRecords(projects, '项目')
