import type { Right } from '@/domain/permissions'
import { listRights } from '@/server/engines/access'

const writing = (module: Right[0]): Right[] => [
  [module, 'add'],
  [module, 'edit'],
]

/** The library is kept from within the template editor. */
export const WRITES_TEMPLATES = writing('product_template')

/** Nobody can fill in an order without its template and products. */
export const READS_TEMPLATES: Right[] = [
  ...listRights('product_template'),
  ...WRITES_TEMPLATES,
  ...(['order_list1', 'order_list2', 'order_list3'] as const).flatMap(writing),
]
