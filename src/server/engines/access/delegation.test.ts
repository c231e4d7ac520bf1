import fc from 'fast-check'
import { expect, test } from 'vitest'
import type { Role } from '@/server/db/tables/access'
import { covers, sharedRights } from '.'

const someOf = <Value>(...values: Value[]) => fc.subarray(values)
const maybe = <Value>(value: fc.Arbitrary<Value>) => fc.option(value, { nil: undefined })
const role: fc.Arbitrary<Role> = fc.record({
  id: fc.constant(0),
  bookId: fc.constant(0),
  name: fc.constant('销售'),
  isSystem: fc.constant(false),
  createdAt: fc.constant(''),
  grants: fc.record({
    income_list: maybe(someOf('show', 'add')),
    stock_product_list: maybe(someOf('viewpurchaseprice')),
  }),
  dataRights: fc.record({
    income: maybe(someOf('enter_self_ctrl', 'enter_department_ctrl', 'responsible_project_ctrl')),
    sales: maybe(someOf('sponsor_self_ctrl')),
  }),
})

test('the rights that two roles share are those that both of them cover, no more and no fewer', () => {
  fc.assert(
    fc.property(role, role, role, (one, other, third) => {
      const shared = { ...one, ...sharedRights(one, other) }
      expect(covers(shared, third)).toBe(covers(one, third) && covers(other, third))
    }),
    { numRuns: 2000 },
  )
})
