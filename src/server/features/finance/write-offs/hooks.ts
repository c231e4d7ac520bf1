import { billDetails } from '@/server/engines/bills'
import { balanceToWriteOff } from './by-bill'
import { relatedWriteOffs } from './related'

export default [billDetails.add(relatedWriteOffs, balanceToWriteOff)]
