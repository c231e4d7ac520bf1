/** Where an advance's money went: through an account, perhaps for a fee, or nowhere, as an opening balance. */
import { computed, reactive, ref } from 'vue'
import { accountFields, startingCurrency, type BillValues } from '@/app/features/finance/bill-entry'
import type { AccountAnswer } from '@/app/features/tools/pickers'
import { useFee } from '@/app/ui/form/use-fee'
import { OPENING_BALANCE } from '@/domain/advance-kinds'
import { BASE_CURRENCY } from '@/domain/master-data'
import type { BillRow } from '@/protocol/finance/bill-list'

/** An edit that sends no account leaves an opening balance as it is. */
const STORED_OPENING = { ...OPENING_BALANCE, id: 0 }

export function useFunding(values: BillValues) {
  const fee = useFee({ amount: () => values.amount })
  const currency = reactive({ name: '', symbol: '' })
  const offersOpening = ref(false)

  function takeCurrency({ currency_name = '', currency_symbol = '' } = {}) {
    Object.assign(currency, { name: currency_name, symbol: currency_symbol })
  }
  takeCurrency(startingCurrency(values.account))

  function tickOpening(on: boolean) {
    values.account = on ? OPENING_BALANCE : undefined
    takeCurrency()
    fee.reset()
  }

  return {
    fee,
    offersOpening,
    tickOpening,
    isOpening: computed(() => values.account !== undefined && values.account.id <= STORED_OPENING.id),
    symbol: computed(() => currency.symbol || BASE_CURRENCY.symbol),
    takeAccount(account: AccountAnswer) {
      takeCurrency(account)
      fee.followAccount(account)
    },
    /** Only a counterparty without bills starts with an opening balance, and the tick must not outlast its offer. */
    takeBillCount(count: number) {
      offersOpening.value = count === 0
      if (count > 0 && values.account?.id === OPENING_BALANCE.id) tickOpening(false)
    },
    fill(bill: BillRow) {
      values.account ??= STORED_OPENING
      takeCurrency(bill)
      fee.fill(bill)
    },
    fields: () => ({ ...accountFields(values.account, currency.name), ...fee.fields() }),
  }
}
