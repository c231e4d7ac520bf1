import { demoRecords } from '../every-page/demo-records.ts'
import { expect, test } from '../support/index.ts'

test('with two apps on one screen, every part of a page can be reached', async ({ app, page, server }) => {
  await page.setViewportSize({ width: 360, height: 320 })
  await app.signIn()

  await app.open('customGoodsTemplateRule')
  for (const key of ['7', '0']) await app.tap(key)
  await expect(app.shown('[aria-label=公式]')).toHaveText('70')
  await expect(app.shown('[aria-label=公式]')).toBeInViewport({ ratio: 1 })

  const { project } = demoRecords(server)
  await app.open('projectStatisticalManage', { project_id: project.id })
  await app.tap('其它出库')
  await expect(app.shown('.list-card').first()).toBeInViewport({ ratio: 0.5 })

  await app.open('about')
  await app.tap('用户隐私政策')
  await app.isOn('userPrivacy')
})
