/** The rules for paper in theme.css name the classes of other files, and nothing on the screen shows that they hold. */
import { expect, test } from '../support/index.ts'

test('a list prints on as many sheets as it takes, and stays where it was scrolled to', async ({ app, page }) => {
  await app.signIn()
  await app.open('payTypeFlowManage')
  const scroller = app.shown('.search-list__scroller')
  const position = () => scroller.evaluate(({ scrollTop }) => scrollTop)
  await scroller.evaluate((list) => list.scrollTo(0, 300))

  const paper = await page.pdf({ format: 'A4' })
  expect(paper.toString('latin1').match(/\/Type \/Page\b/g)?.length).toBeGreaterThan(2)
  expect(await position()).toBe(300)
})
