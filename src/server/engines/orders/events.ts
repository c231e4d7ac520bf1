import type { Order } from '@/server/db/tables/orders'
import type { Caller } from '../access'
import { defineHook } from '../hooks'

/** Runs once an order has been concluded, or an other order submitted, with its costs and sums as they now stand. */
export const orderConcluded = defineHook<(caller: Caller, order: Order) => void>()

/** Runs once an order is an intent again. */
export const orderRevoked = defineHook<(caller: Caller, order: Order) => void>()
