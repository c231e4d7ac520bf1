/** Which of the book's accounts a recognised payment method means. */

const SCORES = { sameCard: 200, same: 100, withinAccount: 80, aroundAccount: 60 }

/** Case, white space, a card's digits and anything in brackets do not count. */
function plain(name: string): string {
  return name
    .toLowerCase()
    .replace(/\s/g, '')
    .replace(/\([^)]*\)|（[^）]*）/g, '')
    .replace(/(?:尾号)?\d{4,}$/, '')
}

/** A card's last four digits, also where its whole number is given. A year is no card: 2024年备用. */
const cardOf = (name: string) => /.*(\d{4})(?![\d年])/.exec(name.replace(/\s/g, ''))?.[1]

function likeness(account: string, method: string): number {
  if (!account || !method) return 0
  if (account === method) return SCORES.same
  const difference = Math.abs(account.length - method.length)
  if (account.includes(method)) return SCORES.withinAccount - difference
  return method.includes(account) ? SCORES.aroundAccount - difference : 0
}

/** Where both name a card, its digits decide: 招行1234 is 招商银行储蓄卡(1234), and never 招商银行储蓄卡(5678). */
function score(account: string, method: string): number {
  const alike = likeness(plain(account), plain(method))
  const [card, paidWith] = [cardOf(account), cardOf(method)]
  if (!card || !paidWith) return alike
  return card === paidWith ? SCORES.sameCard + alike : 0
}

/** Of equally good accounts, the first. */
export function matchOcrPaytype<Account extends { category_name: string }>(
  accounts: readonly Account[],
  method: string,
): Account | undefined {
  const scores = accounts.map(({ category_name }) => score(category_name, method))
  const best = Math.max(0, ...scores)
  return best > 0 ? accounts[scores.indexOf(best)] : undefined
}
