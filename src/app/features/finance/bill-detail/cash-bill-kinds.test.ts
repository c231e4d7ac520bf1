import { describe, expect, it } from 'vitest'
import type { FlowType } from '@/domain/codes'
import { lineHeadingOf } from './cash-bill-kinds'
import { noticesOf } from './notices'

describe('the same relation code means different things on an income and an expenditure', () => {
  const WATCHED = ['Income_Page_Refresh', 'Spend_Page_Refresh', 'ReceivePay_Detail', 'Declare_Detail_Page']

  it.each<[FlowType, number, string, string[]]>([
    [1, 0, '多笔记账明细', ['Income_Page_Refresh']],
    [1, 1, '多笔核销明细', ['Income_Page_Refresh', 'ReceivePay_Detail']],
    [1, 2, '多笔核销明细', ['Income_Page_Refresh', 'ReceivePay_Detail']],
    [2, 2, '多笔报销明细', ['Spend_Page_Refresh', 'ReceivePay_Detail', 'Declare_Detail_Page']],
    [2, 4, '子账单明细', ['Spend_Page_Refresh', 'ReceivePay_Detail']],
    [1, 5, '多笔核销明细', ['Income_Page_Refresh', 'ReceivePay_Detail']],
    [1, 8, '多笔记账明细', ['Income_Page_Refresh']],
    [2, 8, '多笔核销明细', ['Spend_Page_Refresh', 'Income_Page_Refresh', 'ReceivePay_Detail']],
    [12, 2, '多笔记账明细', []],
  ])('kind %i with relation %i heads its lines %s and tells %j', (flow_type, relation_type, heading, told) => {
    const bill = { flow_type, relation_type }
    expect(lineHeadingOf(bill)).toBe(heading)
    expect(noticesOf(bill).filter((notice) => WATCHED.includes(String(notice)))).toEqual(told)
  })
})
