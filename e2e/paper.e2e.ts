import { expect, test } from './support/index.ts'

test('a page that is longer than a sheet of paper is printed whole', async ({ app }) => {
  await app.signIn()
  const sheets = async () => (await app.browser.pdf()).toString('latin1').match(/\/Type \/Page\b/g)?.length
  expect(await sheets(), 'the home tab').toBeGreaterThan(1)
  for (const page of ['bill', 'finance_profit_report'] as const) {
    await app.open(page)
    expect(await sheets(), page).toBeGreaterThan(1)
  }
})
