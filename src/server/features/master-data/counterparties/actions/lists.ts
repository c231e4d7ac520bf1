import { eq } from 'drizzle-orm'
import { COUNTERPARTY_CHOICES } from '@/domain/counterparty-choices'
import { ANY_STATUS, VISIBILITY } from '@/domain/master-data'
import { fromCents } from '@/domain/money'
import { counterpartyActions, counterpartyBalanceActions } from '@/protocol/master-data/counterparties'
import { matching } from '@/server/db/search'
import { counterparties } from '@/server/db/tables/master-data'
import { employeeRecords } from '@/server/engines/access'
import { MASK } from '@/server/engines/figures'
import { offeredForClaim } from '@/server/engines/settings'
import { action } from '@/server/http/action'
import { maySeeFigures, openFigures } from '../balances'
import { counterpartyPage } from '../counterparties'
import { usualParties } from '../usual-parties'

export const getCustomerList = action(counterpartyActions.GetCustomerList, {
  right: ['customer_list', 'show'],
  run(caller, { status, customer_type, category_id, ...search }) {
    const anyStatus = status === null || status === ANY_STATUS
    const CustomerList = counterpartyPage(
      caller,
      search,
      anyStatus ? undefined : eq(counterparties.isHidden, status === VISIBILITY.hidden),
      matching(counterparties.labelId, customer_type),
      matching(counterparties.groupId, category_id),
    )
    return { CustomerList }
  },
})

export const getCustomerBalances = action(counterpartyBalanceActions.GetCustomerList, {
  right: 'none',
  run(caller, { id, add_type, employee_id, is_selector, is_pre_amount_offset, ...search }) {
    const holder = employeeRecords.getOptional(caller.book, employee_id)
    const offered = is_selector ? eq(counterparties.isHidden, false) : undefined
    const rows = counterpartyPage(
      caller,
      search,
      offered,
      matching(counterparties.id, id),
      offeredForClaim(caller, add_type, 'payee', counterparties.id),
      is_selector && !search.keyword ? usualParties(caller, add_type) : undefined,
    )
    const choice = COUNTERPARTY_CHOICES[add_type ?? 'common']
    if (!maySeeFigures(caller, choice)) {
      return { CustomerList: rows.map((row) => ({ ...row, balance: MASK, balance_toaudit: MASK, bill_count: 0 })) }
    }
    const figuresOf = openFigures(
      caller,
      choice,
      rows.map((row) => row.id),
      { employeeId: holder?.id, inBase: is_pre_amount_offset },
    )
    return {
      CustomerList: rows.map((row) => {
        const { balance, awaitingAudit, billCount } = figuresOf(row.id)
        return { ...row, balance: fromCents(balance), balance_toaudit: fromCents(awaitingAudit), bill_count: billCount }
      }),
    }
  },
})
