import type { Order } from '@/server/db/tables/orders'

/** What the form of an order's remarks posts besides its attachments. */
export const postedRemarks = ({ remark, printRemark }: Order) => [remark, printRemark]
