/** The usual pickers with their answers reduced to an id and a name, as form rows and list filters hold them. */
import type { OpenPicker } from '@/app/ui/picker/channel'
import type { FlatCategoryKind, Named } from '@/domain/master-data'
import { EMPLOYEE_AS, type RecordAnswer } from './answers'

export type Chooser = (pick: OpenPicker) => Promise<Named | undefined>

export function namedBy(answer: RecordAnswer<string> | undefined): Named | undefined {
  return answer && { id: answer.category_id, name: answer.category_name }
}

export const chooseAccount: Chooser = async (pick) => namedBy(await pick('commonSelectPayType'))
export const chooseProject: Chooser = async (pick) => namedBy(await pick('commonSelectProject'))
export const chooseDepartment: Chooser = async (pick) => namedBy(await pick('commonSelectDepartment'))

export const chooseCounterparty: Chooser = async (pick) => {
  const answer = await pick('commonSelectCustomer')
  return answer?.return_type === 'customer_type' ? namedBy(answer) : undefined
}

export function chooseCategory(categoryType: FlatCategoryKind): Chooser {
  return async (pick) => namedBy(await pick('commonSelectCustomerClassify', { categoryType }))
}

/** The two differ only in the picker's title. */
export function chooseEmployee(as: 'handler' | 'employee'): Chooser {
  return async (pick) => {
    const query = { sponsor_type: EMPLOYEE_AS.handler, worker_type: as === 'employee' ? 1 : undefined } as const
    const answer = await pick('commonSelectSponsor', query)
    return answer && { id: answer.sponsor_id, name: answer.sponsor_name }
  }
}

/** Documents name their creator by login account. An employee without one has entered nothing, so their own id does. */
export const chooseCreator: Chooser = async (pick) => {
  const answer = await pick('commonSelectSponsor', { sponsor_type: EMPLOYEE_AS.creator })
  if (answer?.return_type !== 'account_type') return undefined
  return { id: answer.sub_account_id || answer.sponsor_id, name: answer.sponsor_name }
}

export const chooseRole: Chooser = async (pick) => {
  const answer = await pick('commonSelectRole')
  return answer && { id: answer.id, name: answer.role_name }
}

export const chooseChannel: Chooser = async (pick) => namedBy(await pick('commonSelectChannel'))
export const chooseGoodsClass: Chooser = async (pick) => namedBy(await pick('commonSelectErpGoodsClassify'))

export const chooseWarehouse: Chooser = async (pick) => {
  const answer = await pick('commonSelectWarehouse')
  return answer && { id: answer.warehouse_id, name: answer.warehouse_name }
}

export const chooseUnit: Chooser = async (pick) => {
  const answer = await pick('commonSelectErpUnit')
  return answer && { id: answer.unit_id, name: answer.unit_name }
}
