import { describe, expect, it } from 'vitest'
import type { FlowType } from '@/domain/codes'
import { lineHeadingOf } from './cash-bill-kinds'

describe('the same relation code means different things on an income and an expenditure', () => {
  it.each<[FlowType, number, string]>([
    [1, 0, '多笔记账明细'],
    [1, 1, '多笔核销明细'],
    [1, 2, '多笔核销明细'],
    [2, 2, '多笔报销明细'],
    [2, 4, '子账单明细'],
    [1, 5, '多笔核销明细'],
    [1, 8, '多笔记账明细'],
    [2, 8, '多笔核销明细'],
    [12, 2, '多笔记账明细'],
  ])('kind %i with relation %i heads its lines %s', (flow_type, relation_type, heading) => {
    const bill = { flow_type, relation_type }
    expect(lineHeadingOf(bill)).toBe(heading)
  })
})
