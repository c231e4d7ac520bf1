/** Which of the book's accounts a recognised payment method means. */

const SCORES = { same: 100, withinAccount: 80, aroundAccount: 60 }

/** Case, white space and anything in brackets, such as a card's last digits, do not count. */
function plain(name: string): string {
  return name
    .toLowerCase()
    .replace(/\s/g, '')
    .replace(/\([^)]*\)|（[^）]*）/g, '')
}

function likeness(account: string, method: string): number {
  if (!account || !method) return 0
  if (account === method) return SCORES.same
  const difference = Math.abs(account.length - method.length)
  if (account.includes(method)) return SCORES.withinAccount - difference
  return method.includes(account) ? SCORES.aroundAccount - difference : 0
}

/** Of equally good accounts, the first. */
export function matchOcrPaytype<Account extends { category_name: string }>(
  accounts: readonly Account[],
  method: string,
): Account | undefined {
  const scores = accounts.map(({ category_name }) => likeness(plain(category_name), plain(method)))
  const best = Math.max(0, ...scores)
  return best > 0 ? accounts[scores.indexOf(best)] : undefined
}
