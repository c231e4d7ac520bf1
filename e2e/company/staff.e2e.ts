import { UserServiceUrl } from '@/domain/services'
import { expect, test } from '../support/index.ts'
import { draw, PAYMENT_SCREEN } from '../tools/recognition/pictures.ts'

test('a role made in the editor is given to a new employee, who loses the login on leaving', async ({ app }) => {
  const api = await app.signIn('owner')
  const tick = (group: string, name: string) =>
    app.top.getByRole('group', { name: group, exact: true }).getByRole('checkbox', { name }).click()

  await app.open('workerRoleManage')
  await app.tap('添加')
  await app.isOn('addWorkerRole')
  await app.fill('角色名称', '出纳')
  await tick('收入管理', '全部')
  await tick('收入管理', '删除')
  await app.tap('数据权限')
  await app.top.getByRole('radiogroup', { name: '收入' }).getByText('部分数据').click()
  await tick('按录入人员', '本部门录入')
  await tick('按录入人员', '仅自己录入')
  await app.submit('保存提交')
  await expect(app.text('出纳')).toBeVisible()

  await app.open('workerListManage')
  await app.tap('添加')
  await app.fill('员工姓名', '员工乙')
  await app.fill('手机号码', '13612345678')
  await app.tap('登录管理系统:')
  await app.tap('保存提交')
  await app.says('员工角色不能为空')
  await app.tap('请选择角色')
  await app.isOn('commonSelectRole')
  await app.tap('出纳')
  await app.turnTo('收款信息')
  await app.tap('添加图片')
  await app.chooseFile('从相册选择', { ...(await draw(app.browser, PAYMENT_SCREEN, 0.1)), name: '收款码.jfif' })
  await expect(app.text('上传中...')).toBeHidden()
  await app.submit('保存提交')

  const { RoleList } = await api.ok(UserServiceUrl, { action: 'GetRoleList', keyword: '出纳' })
  const { RoleInfo } = await api.ok(UserServiceUrl, { action: 'GetRoleInfo', role_id: RoleList[0]?.id })
  const income = RoleInfo.role_value_list[0]?.child[0]?.child
  expect(income?.filter((action) => !action.is_checked).map((action) => action.type)).toEqual(['delete'])
  expect(RoleInfo.role_data_list[0]).toMatchObject({ all_data_ctrl: 0, enter_self_ctrl: 1, enter_department_ctrl: 0 })
  expect(RoleInfo.employee_ids).toMatchObject([{ name: '员工乙' }])

  await app.tap('员工乙')
  await app.tap('功能操作')
  await app.tap('编辑')
  await app.isOn('addWorker')
  await app.tap('离职')
  await app.tap('登录管理系统:')
  await app.says('离职员工不能开启登录权限')
  await app.submit('保存提交')
  await expect(app.text('离职')).toBeVisible()
  await expect(app.text('可登录')).toBeHidden()
  await app.turnTo('收款信息')
  await expect(app.top.getByLabel('查看图片1')).toBeVisible()
})
