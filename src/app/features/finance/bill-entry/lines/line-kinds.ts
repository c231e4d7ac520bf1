/** Bills and reimbursements have their lines listed and edited alike. These are their differences. */
import { reimbursementRow, settingRow, type SettingRow } from '@/app/ui/form/setting-rows'
import type { Line } from './line'

declare module '@/app/platform/storage' {
  interface Stored {
    payTypeMoneyListData: Line[]
    declareListData: Line[]
  }
}

declare module '@/app/platform/events' {
  interface Events {
    [channel: `${string}${'addMultiIncome' | 'addDeclareMultiBill'}`]: Line[]
  }
}

/** The rows of a line that the settings show or hide, and may require. */
type OptionalRows = Record<'counterparty' | 'project' | 'department', Pick<SettingRow, 'shown' | 'required'>>

function billRows(): OptionalRows {
  return { counterparty: settingRow('payee'), project: settingRow('project'), department: settingRow('department') }
}

/** A reimbursement has its own switches for showing the rows, and its department belongs to the whole. */
function claimRows(): OptionalRows {
  return {
    counterparty: reimbursementRow('payee'),
    project: reimbursementRow('project'),
    department: { shown: false, required: false },
  }
}

export const LINE_KINDS = {
  bill: {
    page: 'addMultiIncomeBill',
    storageKey: 'payTypeMoneyListData',
    answer: 'addMultiIncome',
    /** Each line has an account, and may have a fee. */
    movesMoney: true,
    rows: billRows,
    addType: undefined,
    noun: '账单',
    add: '新增多笔记账',
    empty: '点击左上角添加多笔记账',
    amountCaption: '金额: ',
    totalCaption: '总金额:',
    noSubject: '支付账单科目不能为空',
  },
  claim: {
    page: 'addDeclareMultiBill',
    storageKey: 'declareListData',
    answer: 'addDeclareMultiBill',
    movesMoney: false,
    rows: claimRows,
    addType: 'reimbursement',
    noun: '报销',
    add: '新增多笔报销',
    empty: '点击左上角添加多笔报销',
    amountCaption: '报销金额: ',
    totalCaption: '报销总金额:',
    noSubject: '支出科目不能为空',
  },
} as const

export type LineKindName = keyof typeof LINE_KINDS
export type LineKind = (typeof LINE_KINDS)[LineKindName]
