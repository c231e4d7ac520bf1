import { billDetails } from '@/server/engines/bills'
import { settleableBalance } from './by-bill'
import { relatedWriteOffs } from './related'

export default [billDetails.add(relatedWriteOffs, settleableBalance)]
