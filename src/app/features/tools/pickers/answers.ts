/** What each picker reads from its query, and what it answers. */
import type { CustomerType } from '@/domain/codes'
import type { FlatCategoryKind } from '@/domain/master-data'
import type { Money, Numeric } from '@/domain/money'
import type { AuditGroupRow } from '@/protocol/company/audit-settings'
import type { BookRow } from '@/protocol/company/books'
import type { AccountTerms } from '@/protocol/master-data/categories'
import type { CounterpartyRow } from '@/protocol/master-data/counterparties'
import type { CurrencyRow } from '@/protocol/master-data/currencies'
import type { DepartmentRow, EmployeeRow } from '@/protocol/company/employees'
import type { ProjectRow } from '@/protocol/master-data/projects'

/** `classify_type` of the subject pickers. */
export const SUBJECT_SIDE = { income: 1, expenditure: 2 } as const
export type SubjectSide = (typeof SUBJECT_SIDE)[keyof typeof SUBJECT_SIDE]

/** `sponsor_type` of the employee picker. */
export const EMPLOYEE_AS = { handler: 1, creator: 2 } as const
/** `sponsor_type` of the petty-cash holder picker. */
export const HOLDER_FOR = { writeOff: 1, itself: 2 } as const

type Values<Table> = Table[keyof Table]

/** Most pickers answer a record's id and name under these two keys, whatever the record is. */
export interface RecordAnswer<Type extends string> {
  return_type: Type
  category_id: number
  category_name: string
}

export interface AccountAnswer extends RecordAnswer<'paytype'>, Partial<AccountTerms> {
  id: number
}

interface SubjectAnswer {
  return_type: 'incometype' | 'spendtype'
  category_ids: number
  category_name: string
  /** Empty for a first-level subject. */
  category_ids2: number | ''
  category_name2: string
}

/** Three comma-joined lists. */
export interface SubjectsAnswer {
  return_type: 'incometype'
  category_name: string
  category_ids: string
  category_ids2: string
}

interface EmployeeAnswer<Type extends string> {
  return_type: Type
  sponsor_id: number
  sponsor_name: string
}

export interface CounterpartyAnswer extends RecordAnswer<'customer_type'> {
  balance: Money
  bill_count: number
}

/** An open item with the amount that the user gave it. The allocation pages add the fields that they show. */
export interface AllocatedItem {
  id: number
  select_amount: Numeric
  amount_balance?: Money
  currency_symbol?: string
}

interface Allocation {
  amount: Money
  checkCancellationList: AllocatedItem[]
}

export interface WriteOffAnswer extends Allocation {
  return_type: 'receive_pay_debt'
  payee_id: number
  payee_name: string
}

export interface OffsetAnswer extends Omit<WriteOffAnswer, 'return_type'> {
  return_type: 'receivable_hg_payable'
  checkCancellationList2: AllocatedItem[]
}

export interface PettyCashAnswer extends Allocation {
  return_type: 'check_petty'
  employee_id: number
  employee_name: string
}

declare module '@/app/ui/picker/channel' {
  interface PickerPages {
    commonSelectPayType: { answer: AccountAnswer }
    commonSelectSigleBillClassify: {
      /** `select_one` 1 offers first-level subjects only. */
      query: { classify_type: SubjectSide; select_one?: 0 | 1 }
      answer: SubjectAnswer
    }
    commonSelectMultiBillClassify: { query: { classify_type: SubjectSide }; answer: SubjectsAnswer }
    commonSelectSponsor: {
      /** `worker_type` 1 only changes the title. */
      query?: { sponsor_type?: Values<typeof EMPLOYEE_AS>; worker_type?: 0 | 1 }
      answer: EmployeeAnswer<'sponsor_type'> | (EmployeeAnswer<'account_type'> & { sub_account_id: number })
    }
    commonSelectSponsorPetty: {
      query: { sponsor_type: Values<typeof HOLDER_FOR> }
      answer: EmployeeAnswer<'sponsor_type'> | PettyCashAnswer
    }
    commonSelectCustomer: {
      query?: { add_type?: CustomerType; is_bad?: 0 | 1; employee_id?: number; employee_name?: string }
      answer: CounterpartyAnswer | WriteOffAnswer | OffsetAnswer
    }
    commonSelectProject: { query?: { add_type?: 'reimbursement' }; answer: RecordAnswer<'project_type'> }
    commonSelectDepartment: { answer: RecordAnswer<'department_type'> }
    commonSelectCustomerClassify: { query: { categoryType: FlatCategoryKind }; answer: RecordAnswer<FlatCategoryKind> }
    commonSelectShareholder: { answer: RecordAnswer<'share_holder'> }
    commonSelectRole: { answer: { return_type: 'role_type'; id: number; role_name: string } }
    commonSelectCurrency: { answer: { return_type: 'currency_type' } & CurrencyRow }
    commonSelectMultiWorker: {
      /** `selectedIds` are comma-joined login accounts, not employee ids. */
      query?: { is_sub_account?: 0 | 1; selectedIds?: string }
      answer: {
        return_type: 'worker_type'
        selectWorkerList: Pick<EmployeeRow, 'id' | 'real_name' | 'sub_account_id'>[]
      }
    }
    commonSelectMultiBook: {
      query?: { selectedIds?: string }
      answer: { return_type: 'worker_type'; selectWorkerList: Pick<BookRow, 'book_id' | 'book_name'>[] }
    }
    commonSelectMultiWorkerGroup: {
      answer: {
        return_type: 'worker_group_type'
        selectWorkerGroupList: Pick<AuditGroupRow, 'id' | 'group_name' | 'user_list'>[]
      }
    }
    commonSelectMultiCustomer: {
      answer: { return_type: 'customer_type'; selectCustomerList: Pick<CounterpartyRow, 'id' | 'customer_name'>[] }
    }
    commonSelectMultiProject: {
      answer: { return_type: 'project_type'; selectProjectList: Pick<ProjectRow, 'id' | 'project_name'>[] }
    }
    commonSelectMultiDepartment: { answer: { return_type: 'department_type'; selectDepartmentList: DepartmentRow[] } }
    /** These forms tell their opener of a save in the same way. */
    addDepartment: { query: { department_id: number; department_name: string }; answer: { return_type: 'refresh' } }
    addWorkerRole: { query: { role_id: number }; answer: { return_type: 'refresh' } }
    addSysWorkerRole: PickerPages['addWorkerRole']
  }
}
