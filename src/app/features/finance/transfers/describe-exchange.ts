import { exchange } from '@/domain/exchange'
import { decimal, toMoney, type Numeric } from '@/domain/money'

/** What a transfer between two currencies will credit; empty when there is nothing to convert. */
export function describeExchange(amount: Numeric, fee: Numeric, fromRate: Numeric, toRate: Numeric): string {
  if (decimal(fromRate).eq(decimal(toRate)) || decimal(amount).lte(0)) return ''
  const rest = decimal(amount).minus(decimal(fee))
  const net = toMoney(rest.gt(0) ? rest : 0)
  const rates = `转出账户汇率 ${toMoney(fromRate)}，转入账户汇率 ${toMoney(toRate)}`
  return `${rates}，实转账金额 [${net}]，入账金额为[${exchange(net, fromRate, toRate)}]`
}
