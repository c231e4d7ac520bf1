/** The rules for paper in theme.css name the classes of other files, and nothing on the screen shows that they hold. */
import { expect, test } from '../support/index.ts'

test('a page prints on as many sheets as it takes, and a list stays where it was scrolled to', async ({ app }) => {
  await app.signIn()
  const sheets = async () => (await app.browser.pdf()).toString('latin1').match(/\/Type \/Page\b/g)?.length
  expect(await sheets(), 'the home tab').toBeGreaterThan(1)
  await app.open('finance_profit_report')
  const lastCard = app.shown('.card').last()
  // Early in a month, the report is short.
  await lastCard.evaluate(({ style }) => (style.height = '2000px'))
  expect(await sheets(), 'a report').toBeGreaterThan(1)

  await app.open('payTypeFlowManage')
  const scroller = app.shown('.search-list__scroller')
  await scroller.evaluate((list) => list.scrollTo(0, 300))
  expect(await sheets(), 'a list').toBeGreaterThan(2)
  expect(await scroller.evaluate(({ scrollTop }) => scrollTop)).toBe(300)
})
