import { DENIED, hasPermission } from '@/app/core/permissions'
import type { ModuleKey } from '@/domain/permissions'
import type { DetailOperation } from './operations'

/** For a record without flags: the operation is offered to everyone, and tells a role without the right so. */
export function byRole(
  module: ModuleKey,
  action: 'edit' | 'delete',
  operation: DetailOperation,
  denial = DENIED[action],
): DetailOperation {
  return hasPermission(module, action) ? operation : { denied: denial }
}
