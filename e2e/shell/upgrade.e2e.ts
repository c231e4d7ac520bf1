import { expect, runSql, test } from '../support/index.ts'

const publish = `insert into releases (version, name, notes, download_url, is_forced, created_at)
  values ('1.17', '1.1.7', '修复问题\\n<b>更快</b>', ?, ?, '2026-01-01 00:00:00')`

test('a forced upgrade cannot be closed, but a failed download frees the app', async ({ app, page, server }) => {
  runSql(server, publish, '/app.apk', 1)
  await page.route('**/app.apk', (route) => route.fulfill({ status: 404 }))
  await app.signIn()
  const prompt = page.getByRole('dialog', { name: '发现新版本' })
  await expect(prompt).toContainText('修复问题 <b>更快</b>')
  await expect(prompt.getByLabel('关闭')).toBeHidden()

  await prompt.getByText('马上升级').click()
  await app.says('更新失败')
  await expect(prompt).toBeHidden()
  expect(app.faults.splice(0)).toEqual([expect.stringContaining('404')])
})

test('an optional upgrade saves its package and can be closed', async ({ app, page, server }) => {
  runSql(server, publish, '/app.apk', 0)
  await page.route('**/app.apk', (route) => route.fulfill({ body: 'package' }))
  await app.signIn()
  const prompt = page.getByRole('dialog', { name: '发现新版本' })
  const [download] = await Promise.all([page.waitForEvent('download'), prompt.getByText('马上升级').click()])
  expect(download.suggestedFilename()).toBe('app.apk')
  await expect(prompt).toContainText('下载完成')

  await prompt.getByLabel('关闭').click()
  await expect(prompt).toBeHidden()
})
