/*
 * Checks that HTML delivered by the article service can neither run script nor cover the app. The
 * first test switches the content policy off, so that cleaning the HTML has to do the work alone;
 * the second leaves the policy on and puts a script straight into the page. Both then look for
 * window.stolen, which the planted scripts would set.
 */
import { expect, test } from './support/index.ts'

const STEAL = 'window.stolen = localStorage.UserInfo'
const HOSTILE = `
  <p style="position:fixed;inset:0;width:900px" onclick="${STEAL}">正文</p>
  <img src="data:," onerror="${STEAL}"><script>${STEAL}</script>
  <svg onload="${STEAL}"></svg><iframe srcdoc="<script>parent.stolen = 1</script>"></iframe>
  <object></object><embed><style>body { display: none }</style>
  <form action="https://example.com"><input name="password"></form>
  <a href=" JavaScript:${STEAL}">脚本</a> <a href="https://example.com/">外链</a>`

test.describe('even without the content policy', () => {
  test.use({ bypassCSP: true })

  test('an article keeps its text and links, and loses all that could run or pose as the app', async ({
    app,
    page,
  }) => {
    await app.signIn()
    // The same markup is sent under both Content and article, so one reply serves both pages
    // opened below.
    await page.route('**/ArticleService.ashx', (route) =>
      route.fulfill({ json: { ReturnValue: 'true', Content: HOSTILE, article: { title: '文章', content: HOSTILE } } }),
    )

    for (const name of ['userPrivacy', 'helpArticleManage'] as const) {
      await app.open(name, { id: 1 })
      const text = app.top.locator('.rich-text')
      // The paragraph asks for a fixed position over the whole screen; static shows that its style
      // was not kept.
      await expect(app.text('正文')).toHaveCSS('position', 'static')
      await expect(
        text.locator('script, svg, iframe, object, embed, style, form, input, [onerror], [onclick]'),
      ).toHaveCount(0)
      await expect(text.getByRole('link')).toHaveText(['外链'])
      await expect(app.text('外链')).toHaveAttribute('target', '_blank')
      await expect(app.text('外链')).toHaveAttribute('rel', /noopener/)
      await app.tap('正文')
      await app.tap('脚本')
      expect(await page.evaluate(() => 'stolen' in window)).toBe(false)
    }
  })
})

test('a script that did get into the page would not run', async ({ app, page }) => {
  await page.goto(app.url)
  await page.evaluate(
    (code) => document.body.insertAdjacentHTML('beforeend', `<img id="trap" src="data:," onerror="${code}">`),
    STEAL,
  )
  // The image has to finish failing first, or the check for stolen could come before onerror had
  // its chance.
  await expect(page.locator('#trap')).toHaveJSProperty('complete', true)

  await expect.poll(() => app.faults.join()).toContain('Content Security Policy')
  expect(await page.evaluate(() => 'stolen' in window)).toBe(false)
  // The policy's refusal is expected here, so it is cleared from the recorded faults.
  app.faults.length = 0
})
