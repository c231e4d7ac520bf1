/**
 * The handling fee of a money form. While it is on, the fee follows the amount by the chosen rule, however the
 * amount changes; a fee that was loaded or typed stays until the amount or the rule changes.
 */
import { computed, reactive, shallowRef, watch } from 'vue'
import { postHttp } from '@/app/core/http'
import { accepted } from '@/app/core/replies'
import { describeFeeRule, feeOf } from '@/domain/fee'
import { decimal, m_isMoneyEqual, type Numeric } from '@/domain/money'
import { FinanceServiceUrl } from '@/domain/services'
import { m_isBigZero } from '@/domain/values'
import type { FeeRuleRow } from '@/protocol/finance/fee-rules'

interface FeeOptions {
  amount: () => Numeric
  /** Lets a rule give a fee above the amount. */
  mayExceedAmount?: boolean
  /** False leaves a typed fee as it is, for the back end to judge. */
  capsTyped?: boolean
  /** For one of many fees on a page: the rules that they share, and the reactive record that holds this one. */
  feeRules?: FeeRules
  state?: FeeState
}

export const NO_FEE = { on: false, ruleId: 0, money: '' }
export type FeeState = typeof NO_FEE

export function storedFee({
  charge_id,
  charge_amount,
}: {
  charge_id: number | string
  charge_amount: string
}): FeeState {
  const on = m_isBigZero(charge_amount)
  return { on, ruleId: Number(charge_id) || 0, money: on ? charge_amount : '' }
}

export function useFeeRules() {
  const rules = shallowRef<FeeRuleRow[]>([])
  const loaded = accepted(
    postHttp(FinanceServiceUrl, { action: 'GetPayTypeChargeList', pageSize: 100, pageIndex: 1 }),
  ).then((reply) => {
    rules.value = reply?.PayTypeChargeList ?? []
  })
  return { rules, loaded }
}

type FeeRules = ReturnType<typeof useFeeRules>

export function useFee(options: FeeOptions) {
  const { amount, mayExceedAmount, capsTyped = true, state = reactive({ ...NO_FEE }) } = options
  const { rules, loaded } = options.feeRules ?? useFeeRules()
  const rule = computed(() => rules.value.find(({ id }) => Number(id) === state.ruleId))

  function type(fee: string) {
    const most = decimal(amount()).gt(0) ? decimal(amount()) : decimal(0)
    state.money = capsTyped && decimal(fee).gt(most) ? most.toFixed() : fee
  }

  /** Without a rule there is nothing to work out, and a typed fee only has to stay within the amount. */
  function recompute() {
    if (!state.on) return
    if (rule.value) state.money = feeOf(amount(), rule.value, { mayExceedAmount })
    else type(state.money)
  }
  watch(amount, recompute, { flush: 'sync' })

  let isRuleChosen = false

  /** Worked out by the account's rule, rather than typed or asked for by choosing a rule. */
  const isAutomatic = () =>
    !isRuleChosen && rule.value && m_isMoneyEqual(state.money, feeOf(amount(), rule.value, { mayExceedAmount }))

  function choose(ruleId: number) {
    isRuleChosen = true
    state.ruleId = ruleId
    recompute()
  }

  return {
    state,
    options: computed(() => rules.value.map(({ id, charge_name }) => ({ label: charge_name, value: Number(id) }))),
    description: computed(() => (rule.value ? describeFeeRule(rule.value) : '')),
    choose,
    type,
    turn(on: boolean) {
      state.on = on
      if (rule.value) recompute()
    },
    /** Takes the default rule of the account just picked. The previous account's fee goes; one that the user gave stays. */
    async followAccount({ charge_id }: { charge_id?: number | string }) {
      if (isAutomatic()) Object.assign(state, NO_FEE)
      isRuleChosen = false
      state.ruleId = Number(charge_id) || 0
      await loaded
      if (!rule.value) return
      state.on = true
      recompute()
    },
    /** Call it after the amount has been filled, so that the stored fee stands. */
    fill(record: Parameters<typeof storedFee>[0]) {
      Object.assign(state, storedFee(record))
    },
    fields: () => ({
      charge_id: state.on && state.ruleId > 0 ? state.ruleId : undefined,
      charge_amount: state.on && m_isBigZero(state.money) ? state.money : undefined,
    }),
    reset() {
      Object.assign(state, NO_FEE)
    },
  }
}

export type Fee = ReturnType<typeof useFee>
