import { reactive } from 'vue'
import { postHttp } from '@/app/core/http'
import { idIn } from '@/app/platform/address'
import { usePage } from '@/app/platform/page'
import { fillFrom } from '@/app/ui/form/fill-from'
import { useCaller } from '@/app/ui/picker/channel'
import { UserServiceUrl } from '@/domain/services'
import type { RoleInfo } from '@/protocol/company/roles'

/** What the two role pages share. A new role is loaded too, because the back end supplies the blank tree. */
export function useRole() {
  const id = idIn(usePage<'addWorkerRole'>().query.role_id)
  const caller = useCaller<'addWorkerRole'>()
  const role = reactive<RoleInfo>({ role_name: '', role_value_list: [], role_data_list: [], employee_ids: [] })
  return {
    id,
    role,
    load: {
      request: () => postHttp(UserServiceUrl, { action: 'GetRoleInfo', role_id: id }),
      fill: (reply: { RoleInfo: RoleInfo }) => fillFrom(role, reply.RoleInfo),
    },
    membership: () => ({
      role_id: id || undefined,
      employee_ids: JSON.stringify(role.employee_ids.map((member) => member.id)),
    }),
    announce: () => caller.tell({ return_type: 'refresh' }),
  }
}
