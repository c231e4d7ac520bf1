import { eq } from 'drizzle-orm'
import { describe, expect, it } from 'vitest'
import { APPROVAL_MODE, ITEM_SCOPE, ROUTING, TODO_GROUP, VERDICT, type Verdict } from '@/domain/audit'
import { AUDIT_STATUS, M_FLOW_TYPE } from '@/domain/codes'
import { EmployeeServiceUrl, FinanceServiceUrl, UserServiceUrl } from '@/domain/services'
import { bookRecords } from '@/server/db/book'
import { now } from '@/server/db/clock'
import { departmentRecords, projectRecords } from '@/server/db/master-records'
import { users } from '@/server/db/tables/access'
import { accounts, categories } from '@/server/db/tables/master-data'
import { addEmployeeWithLogin, employeeRecords } from '@/server/engines/access'
import { auditGroupRecords } from '@/server/engines/audit'
import { sealBefore, sealProject } from '@/server/engines/seals'
import { useTestServer, type Member } from '@/server/testing'
import type { BillFields } from '@/server/testing/books'

const server = useTestServer()
const { Expenditure } = M_FLOW_TYPE
const { NotRequired, Pending, Rejected, Approved } = AUDIT_STATUS
const accountRecords = bookRecords(accounts, '账户')

const entries = (...members: Member[]) => members.map(({ userId }) => ({ user_id: userId }))

async function inbox(member: Member, filters = {}) {
  const { TodoList } = await member.ok(UserServiceUrl, { action: 'GetTodoList', ...filters })
  return TodoList.map((row) => row.target_id)
}

function decide(member: Member, op_type: Verdict, ids: number[], remark = '') {
  const todo_list = JSON.stringify(ids.map((target_id) => ({ audit_type: Expenditure, target_id })))
  return member.post(UserServiceUrl, { action: 'AccountBatchAudit', op_type, todo_list, remark })
}

const revoke = (member: Member, bill_id: number) =>
  member.post(FinanceServiceUrl, { action: 'AuditRevoke', bill_id, audit_type: Expenditure })

async function detail(member: Member, bill_id: number) {
  return (await member.ok(FinanceServiceUrl, { action: 'GetBillInfo', bill_id, flow_type: Expenditure })).info
}

/** The approvers have no rights at all and see no data: being named by the flow must be enough. */
async function company() {
  const owner = await server.register()
  const approver = (name: string) => server.addMember(owner, { name, grants: {}, dataRights: { expenditure: [] } })
  const account = accountRecords.insert(owner.book, { name: '测试账户' })
  const subject = bookRecords(categories, '科目').insert(owner.book, { kind: 'expendituretype', name: '测试科目' })
  const setting = {
    workflow_type: String(Expenditure),
    is_one_approve: 1,
    audit_in_order: 1,
    audit_mode: 1,
    audit_type: 1,
  }
  const bill = { date: '2026-03-10', paytype_id: account.id, category_id: subject.id }
  return {
    owner,
    line: bill,
    a: await approver('甲'),
    b: await approver('乙'),
    c: await approver('丙'),
    balance: () => accountRecords.get(owner.book, account.id).balance,
    setFlow: (flow: object) =>
      owner.post(UserServiceUrl, {
        action: 'SaveAuditSettingWithDeptProject',
        audit_setting: JSON.stringify({ ...setting, ...flow }),
      }),
    async saveGroup(members: Member[], group_id?: number) {
      const group = { group_id, group_name: '销售组', audit_user_list: JSON.stringify(entries(...members)) }
      return (await owner.ok(UserServiceUrl, { action: 'SaveAuditUserGroup', ...group })).group_id
    },
    async spend(amount: string, fields: BillFields = {}) {
      return (await owner.ok(FinanceServiceUrl, { action: 'SaveExpenditure', ...bill, amount, ...fields })).bill_id
    },
  }
}

describe('a round of audit', () => {
  it('goes to each approver in turn, counts once all have passed, and stops counting when revoked', async () => {
    const { owner, a: first, b: second, c: informed, setFlow, spend, balance } = await company()
    await setFlow({
      is_one_approve: APPROVAL_MODE.All,
      audit_user_list: entries(first, second),
      cc_user_list: entries(informed),
    })
    const bill = await spend('300')
    /** Whom the bills wait for that will come to the member later. */
    const laterBills = async (member: Member) =>
      (await member.ok(UserServiceUrl, { action: 'GetAllTodoList' })).TodoList.map((row) => row.status_cn)
    const todoCounts = async (member: Member) => {
      const { TodoNav } = await member.ok(UserServiceUrl, { action: 'GetTodoNav' })
      return TodoNav.map((group) => [group.nav_id, group.todo_count])
    }
    const toDo = (audits: number, notices: number) => [
      [TODO_GROUP.Audits, audits],
      [TODO_GROUP.Notices, notices],
    ]

    // The first approver's turn: nobody else may decide.
    expect([await inbox(first), await inbox(second)]).toEqual([[bill], []])
    expect([await laterBills(second), await laterBills(informed)]).toEqual([['待甲审核'], []])
    expect((await detail(first, bill)).action_list).toMatchObject({ audit: '1', edit: '0' })
    expect(await decide(second, VERDICT.Pass, [bill])).toMatchObject({ ReturnMessage: '您不是该单据当前的审核人' })
    expect(await decide(owner, VERDICT.Pass, [bill])).toMatchObject({ ReturnValue: 'false' })

    await decide(first, VERDICT.Pass, [bill], '同意')
    expect([await inbox(first), await inbox(second)]).toEqual([[], [bill]])
    expect([await laterBills(first), balance()]).toEqual([['待乙审核'], 0])
    expect([await todoCounts(second), await todoCounts(informed)]).toEqual([toDo(1, 0), toDo(0, 0)])

    // With the last approval the money moves, and whoever is to be informed gets a notice.
    await decide(second, VERDICT.Pass, [bill])
    expect([balance(), await laterBills(first)]).toEqual([-30_000, []])
    expect(await todoCounts(informed)).toEqual(toDo(0, 1))
    expect(await detail(second, bill)).toMatchObject({
      status: Approved,
      todo_list: [],
      done_list: [
        { audit_name: '甲', operate_command: '通过', remark: '同意', is_audit_revoke: 0 },
        { audit_name: '乙', is_audit_revoke: 1, audit_type: Expenditure },
      ],
    })

    // Only the last approver may take the approval back.
    expect(await revoke(first, bill)).toMatchObject({ ReturnValue: 'false' })
    await revoke(second, bill)
    expect([balance(), await inbox(second)]).toEqual([0, [bill]])
    expect(await detail(owner, bill)).toMatchObject({
      status: Pending,
      todo_list: [{ audit_name: '乙', step_name: '第2级审核' }],
    })
    const { LogList } = await first.ok(UserServiceUrl, { action: 'GetLogList', bill_id: bill })
    expect(LogList.slice(0, 3).map((entry) => entry.action_type)).toEqual(['撤销审核', '审核通过', '审核通过'])
    await informed.refused(UserServiceUrl, { action: 'GetLogList', bill_id: bill })
    await first.refused(UserServiceUrl, { action: 'GetLogList' })
  })

  it('routes by department, with the group as it was when the bill was submitted', async () => {
    const { owner, a, b, c, setFlow, spend, saveGroup } = await company()
    const sales = departmentRecords.insert(owner.book, { name: '销售部' })
    const group_id = await saveGroup([a, b])
    await setFlow({
      audit_user_list: entries(c),
      audit_mode: ROUTING.ByItem,
      is_deptproject_alone: 1,
      deptproject_audit_user_list: [
        { item_id: sales.id, is_one_approve: APPROVAL_MODE.ByGroup, auth_group_user_list: [{ group_id }] },
      ],
    })
    const { AuditSettingList } = await owner.ok(UserServiceUrl, { action: 'GetAuditSettingWithDeptProject' })
    expect(AuditSettingList.flatMap((tab) => tab.workflow_list)).toContainEqual(
      expect.objectContaining({ workflow_type: Expenditure, audit_user_count: 3 }),
    )
    const [ofSales, ofNone] = [await spend('1', { department_id: sales.id }), await spend('2')]
    await saveGroup([a], group_id)
    const afterwards = await spend('3', { department_id: sales.id })

    expect([await inbox(a), await inbox(b), await inbox(c)]).toEqual([[afterwards, ofSales], [ofSales], [ofNone]])
    await decide(b, VERDICT.Pass, [ofSales])
    expect([await inbox(a), await inbox(b)]).toEqual([[afterwards], []])
  })

  it('decides a batch whole or not at all, and filters both lists', async () => {
    const { owner, a, setFlow, spend } = await company()
    const unaudited = await spend('5')
    await setFlow({ audit_user_list: entries(a) })
    const [first, second] = [await spend('100.10', { remark: '打车' }), await spend('1200.20', { date: '2026-04-01' })]

    expect(await decide(a, VERDICT.Reject, [first, unaudited])).toMatchObject({ ReturnValue: 'false' })
    expect(await inbox(a)).toEqual([second, first])
    expect(await inbox(a, { keyword: '打车' })).toEqual([first])
    expect(await inbox(a, { start_time: '2026-04-01', end_time: '2026-04-30' })).toEqual([second])
    expect(await inbox(a, { audit_type: M_FLOW_TYPE.Income })).toEqual([])
    expect(await inbox(a, { pageIndex: 2, pageSize: 1 })).toEqual([first])

    await decide(a, VERDICT.Reject, [first, second], '缺少票据')
    expect(await detail(owner, first)).toMatchObject({ status: Rejected })
    expect(await a.ok(UserServiceUrl, { action: 'GetDoneList', status: '1' })).toMatchObject({ RecordCount: 0 })
    expect(await a.ok(UserServiceUrl, { action: 'GetDoneList', status: '2', keyword: '1,200.2' })).toMatchObject({
      RecordCount: 1,
      DoneList: [
        {
          target_id: second,
          amount: '1200.20',
          category_name: '测试科目',
          operate_command: '驳回',
          audit_remark: '缺少票据',
        },
      ],
    })
  })

  it('starts anew after an edit or a change of status, and pauses in the recycle bin', async () => {
    const { owner, a, b, setFlow, spend, balance } = await company()
    await setFlow({ is_one_approve: APPROVAL_MODE.All, audit_user_list: entries(a, b) })
    const id = await spend('10')
    const bill = { bill_id: id, flow_type: Expenditure }
    await decide(a, VERDICT.Pass, [id])
    await spend('9000', { bill_id: id })
    expect([await inbox(a), await inbox(b)]).toEqual([[id], []])
    expect(await revoke(a, id)).toMatchObject({ ReturnValue: 'false' })

    await decide(a, VERDICT.Pass, [id])
    await owner.ok(FinanceServiceUrl, { action: 'DeleteBill', ...bill })
    expect(await inbox(b)).toEqual([])
    expect(await revoke(a, id)).toMatchObject({ ReturnValue: 'false' })
    await owner.ok(FinanceServiceUrl, { action: 'RestoreBill', ...bill })
    expect(await inbox(b)).toEqual([id])

    await decide(b, VERDICT.Pass, [id])
    await owner.refused(FinanceServiceUrl, { action: 'DeleteBill', ...bill })
    await b.refused(FinanceServiceUrl, { action: 'BillChangeStatus', ...bill })
    await owner.ok(FinanceServiceUrl, { action: 'BillChangeStatus', ...bill })
    expect([await inbox(a), balance()]).toEqual([[id], 0])

    await setFlow({})
    await spend('20', { bill_id: id })
    expect([await inbox(a), balance(), (await detail(owner, id)).status]).toEqual([[], -2000, NotRequired])
  })

  it('asks the approvers of every department that the lines name, and again when a correction moves one', async () => {
    const { owner, a, b, setFlow, spend, line, balance } = await company()
    const department = (name: string) => departmentRecords.insert(owner.book, { name }).id
    const [sales, office, free] = [department('一部'), department('二部'), department('三部')]
    await setFlow({
      audit_mode: ROUTING.ByItem,
      deptproject_audit_user_list: [
        { item_id: sales, user_list: entries(a) },
        { item_id: office, user_list: entries(b) },
      ],
    })
    const lines = [sales, office, sales, free].map((department_id) => ({ ...line, amount: 10, department_id }))
    const mixed = await spend('40', { multi_accounting_list: JSON.stringify(lines) })
    expect([await inbox(a), await inbox(b)]).toEqual([[mixed], [mixed]])
    await decide(a, VERDICT.Pass, [mixed])
    expect(balance()).toBe(0)
    await decide(b, VERDICT.Pass, [mixed])
    expect(balance()).toBe(-4000)

    const bill_id = await spend('5', { department_id: sales })
    await decide(a, VERDICT.Pass, [bill_id])
    await spend('5', { bill_id, department_id: sales, remark: '补充说明' })
    const { DoneList } = await a.ok(UserServiceUrl, { action: 'GetDoneList' })
    expect([balance(), DoneList[0]?.remark]).toEqual([-4500, '补充说明'])
    await spend('5', { bill_id, department_id: office })
    expect([balance(), await inbox(b)]).toEqual([-4000, [bill_id]])
  })

  it('refuses a decision on a bill that has been edited or decided since the approver read it', async () => {
    const { a, setFlow, spend, balance } = await company()
    await setFlow({ audit_user_list: entries(a) })
    const [bill_id] = [await spend('50'), await spend('1')]
    const readInbox = async () => (await a.ok(UserServiceUrl, { action: 'GetTodoList' })).TodoList
    const passAll = (rows: object[]) =>
      a.post(UserServiceUrl, { action: 'AccountBatchAudit', op_type: VERDICT.Pass, todo_list: JSON.stringify(rows) })
    const pass = ({ revision }: { revision: number }) =>
      a.post(FinanceServiceUrl, { action: 'AuditBill', bill_id, auditType: VERDICT.Pass, revision })

    const [read, rows] = [await detail(a, bill_id), await readInbox()]
    await spend('50000', { bill_id })
    const stale = { ReturnValue: 'false', ReturnMessage: expect.stringContaining('请重新查看'), is_stale: 1 }
    expect([await pass(read), await passAll(rows), balance()]).toMatchObject([stale, stale, 0])

    await pass(await detail(a, bill_id))
    const reread = await readInbox()
    await passAll(reread)
    expect(balance()).toBe(-5_000_100)
    expect(await passAll(reread)).toMatchObject({ ReturnMessage: '该单据不是待审核状态', is_stale: 1 })
  })

  it('audits a correction anew when it moves the money to another account', async () => {
    const { owner, a, setFlow, spend, balance } = await company()
    await setFlow({ audit_user_list: entries(a) })
    const other = accountRecords.insert(owner.book, { name: '另一账户' }).id
    const bill_id = await spend('5')
    await decide(a, VERDICT.Pass, [bill_id])
    await spend('5', { bill_id, paytype_id: other })
    expect([balance(), accountRecords.get(owner.book, other).balance, await inbox(a)]).toEqual([0, 0, [bill_id]])
  })

  it("falls to the owner while a step's people are gone", async () => {
    const { owner, a, b, setFlow, spend } = await company()
    await setFlow({ is_one_approve: APPROVAL_MODE.All, audit_in_order: 0, audit_user_list: entries(owner, a, b) })
    const { EmployeeInfo } = await owner.ok(EmployeeServiceUrl, { action: 'GetEmployeeInfo', employeeId: a.employeeId })
    const { id: employeeId, real_name, mobile, role_id } = EmployeeInfo
    const employ = (status: 1 | 2) =>
      owner.ok(EmployeeServiceUrl, {
        action: 'SaveEmployee',
        employeeId,
        real_name,
        mobile,
        role_id,
        sex: '男',
        birthday_type: 1,
        status,
        is_allow_login: status === 1 ? 1 : 0,
      })

    const earlier = await spend('1')
    await decide(owner, VERDICT.Pass, [earlier])
    await employ(2)
    const later = await spend('2')
    expect(await inbox(owner)).toEqual([later, earlier])
    expect((await detail(owner, earlier)).todo_list.map((step) => step.step_name)).toEqual([
      '多人会签（代审）',
      '多人会签',
    ])

    await decide(owner, VERDICT.Pass, [earlier])
    await employ(1)
    expect([await inbox(await server.signIn(mobile)), await inbox(b)]).toEqual([[later], [later, earlier]])
    await decide(b, VERDICT.Pass, [earlier])
    expect((await detail(owner, earlier)).status).toBe(Approved)
  })

  it('falls to the owner while a role has lost its members, and not when they only change theirs', async () => {
    const { owner, a, b, setFlow, spend } = await company()
    await setFlow({ is_one_approve: APPROVAL_MODE.All, audit_in_order: 0, audit_user_list: entries(a, b) })
    const id = await spend('1')
    const staff = JSON.stringify([a.employeeId, b.employeeId])
    const saveRole = (fields: object) => owner.ok(UserServiceUrl, { action: 'SaveRole', ...fields })
    const asked = async () => (await detail(owner, id)).todo_list.map((step) => step.audit_name)

    const { role_id } = await saveRole({ role_name: '审核员', employee_ids: staff })
    expect([await inbox(a), await inbox(b), await inbox(owner)]).toEqual([[id], [id], []])
    await saveRole({ role_id, employee_ids: '[]' })
    expect([await inbox(owner), await asked()]).toEqual([[id], ['管理员', '管理员']])
    await saveRole({ role_id, employee_ids: staff })
    expect([await inbox(a), await inbox(b), await inbox(owner)]).toEqual([[id], [id], []])
  })

  it('tells who has signed with a name that is no longer theirs', async () => {
    const { owner, a, setFlow, spend } = await company()
    await setFlow({ audit_user_list: entries(a) })
    const id = await spend('1')
    const rename = (name: string) => employeeRecords.update(owner.book, { id: a.employeeId }, { name })
    const signatures = async () => (await detail(owner, id)).done_list.map((step) => step.audit_name)
    rename('乙')
    await decide(a, VERDICT.Pass, [id])
    expect(await signatures()).toEqual(['乙'])
    rename('甲')
    expect(await signatures()).toEqual(['乙（现名甲）'])
  })

  it('names some of the many for whom a bill waits', async () => {
    const { owner, a, setFlow, saveGroup, spend } = await company()
    const crowd = Array.from({ length: 60 }, (_, nth) => {
      const person = { name: `员工${nth}`, mobile: `137000000${nth + 10}`, roleId: a.caller.role.id }
      return addEmployeeWithLogin(owner.book, person).userId
    })
    const first = await saveGroup([a])
    const { id: second } = auditGroupRecords.insert(owner.book, { name: '众人', memberIds: crowd.map(Number) })
    const groups = [first, second].map((group_id) => ({ group_id }))
    await setFlow({ is_one_approve: APPROVAL_MODE.ByGroup, auth_group_user_list: groups })
    await decide(a, VERDICT.Pass, [await spend('300')])
    const { TodoList } = await a.ok(UserServiceUrl, { action: 'GetAllTodoList' })
    expect(TodoList.map((row) => row.status_cn)).toEqual([expect.stringMatching(/^待员工0、.*、员工49等60人审核$/)])
  })

  it('cannot move a sealed bill', async () => {
    const { owner, a, setFlow, spend } = await company()
    await setFlow({ audit_user_list: entries(a) })
    const [passed, waiting] = [await spend('1'), await spend('2')]
    await decide(a, VERDICT.Pass, [passed])
    sealBefore(owner.caller, '2026-04-01', '')
    expect((await revoke(a, passed)).ReturnMessage).toContain('封账')
    const refusal = await decide(a, VERDICT.Pass, [waiting])
    expect(refusal.ReturnMessage).toMatch(/金额2.00.*封账/)
    expect(refusal).not.toHaveProperty('is_stale')
    expect((await detail(a, passed)).done_list).toMatchObject([{ is_audit_revoke: 0 }])
  })

  it('cannot move a bill that has a line in a sealed project', async () => {
    const { owner, a, setFlow, spend, line, balance } = await company()
    await setFlow({ audit_user_list: entries(a) })
    const project = projectRecords.insert(owner.book, { name: '展会', creatorId: owner.userId, createdAt: now() })
    const lines = [project.id, undefined].map((project_id) => ({ ...line, amount: 10, project_id }))
    const spendOnBoth = () => spend('20', { multi_accounting_list: JSON.stringify(lines) })
    const [passed, waiting] = [await spendOnBoth(), await spendOnBoth()]
    await decide(a, VERDICT.Pass, [passed])
    sealProject(owner.caller, project.id, '')
    expect((await revoke(a, passed)).ReturnMessage).toContain('封账')
    expect((await decide(a, VERDICT.Pass, [waiting])).ReturnMessage).toMatch(/金额20.00.*封账/)
    expect(balance()).toBe(-2000)
  })

  it('ends although someone who was to get a copy has no account any more', async () => {
    const { owner, a, c: informed, setFlow, spend } = await company()
    await setFlow({ audit_user_list: entries(a), cc_user_list: entries(informed) })
    const id = await spend('1')
    await setFlow({ audit_user_list: entries(a) })
    await owner.ok(EmployeeServiceUrl, { action: 'DeleteEmployee', employeeId: informed.employeeId })
    server.db.delete(users).where(eq(users.id, informed.userId)).run()
    await decide(a, VERDICT.Pass, [id])
    expect((await detail(owner, id)).status).toBe(Approved)
  })
})

describe('flow settings', () => {
  it('keeps the items of the scope that a save does not carry, and the groups that they use', async () => {
    const { owner, a, b, setFlow, saveGroup } = await company()
    const { id: item_id } = departmentRecords.insert(owner.book, { name: '销售部' })
    const group_id = await saveGroup([a, b])
    await setFlow({
      deptproject_audit_user_list: [{ item_id, user_list: entries(b, a), auth_group_user_list: [{ group_id }] }],
    })
    await setFlow({ audit_type: ITEM_SCOPE.Project, audit_user_list: entries(a), cc_user_list: entries(a, b) })

    const { audit_setting } = await owner.ok(UserServiceUrl, { action: 'GetAuditSetting', workflow_type: Expenditure })
    expect(audit_setting.dept_audit_user_list.find((item) => item.item_id === item_id)).toMatchObject({
      item_name: '销售部',
      user_list: [{ user_name: '乙' }, { user_name: '甲' }],
      auth_group_user_list: [{ group_name: '销售组', user_list: entries(a, b) }],
    })
    const { AuditSettingList } = await owner.ok(UserServiceUrl, { action: 'GetAuditSettingWithDeptProject' })
    expect(AuditSettingList.flatMap((tab) => tab.workflow_list)).toContainEqual(
      expect.objectContaining({ workflow_type: Expenditure, audit_user_count: 1, cc_user_count: 2 }),
    )

    await owner.refused(UserServiceUrl, { action: 'DeleteAuditUserGroup', group_id })
    await expect(saveGroup([], group_id)).rejects.toThrow('至少要有一名成员')
    await setFlow({})
    await owner.ok(UserServiceUrl, { action: 'DeleteAuditUserGroup', group_id })
  })

  it("refuses another company's people, groups and departments, hidden as they are in the JSON", async () => {
    const [{ setFlow, saveGroup }, other] = [await company(), await company()]
    const department = departmentRecords.insert(other.owner.book, { name: '销售部' })
    const foreign = [
      { audit_user_list: entries(other.a) },
      { cc_user_list: entries(other.a) },
      { auth_group_user_list: [{ group_id: await other.saveGroup([]) }] },
      { deptproject_audit_user_list: [{ item_id: department.id }] },
    ]
    for (const flow of foreign) expect((await setFlow(flow)).ReturnMessage).toContain('不存在')
    await expect(saveGroup([other.a])).rejects.toThrow('不存在')
  })

  it('has room for thousands of people in all groups, and one that holds more can only lose some', async () => {
    const { owner, a, b, saveGroup } = await company()
    const memberIds = [...Array(20_000).fill(a.userId), b.userId]
    const { id } = auditGroupRecords.insert(owner.book, { name: '旧分组', memberIds })
    await expect(saveGroup([a])).rejects.toThrow('请减少成员')
    await saveGroup([a, b], id)
    await saveGroup([a, b, owner], id)
  })
})
