import { CustomerServiceUrl } from '@/domain/services'
import type { RandomOperations } from '@/server/testing/random-operation'

export default {
  operations: {
    /** A new counterparty takes the place of the one that is merged away. */
    async mergeCounterparties(books) {
      const merge = { customer_id: books.otherCustomer, to_customer_id: books.customer }
      const reply = await books.owner.ok(CustomerServiceUrl, { action: 'MergeCustomer', ...merge })
      books.otherCustomer = await books.addCounterparty('乙公司')
      return reply
    },
  },
} satisfies RandomOperations
