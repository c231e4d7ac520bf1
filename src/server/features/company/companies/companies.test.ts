import { expect, test } from 'vitest'
import { SIGNED_OUT } from '@/domain/passwords'
import { EmployeeServiceUrl as Staff, UserServiceUrl as Users } from '@/domain/services'
import { CODE_PURPOSE } from '@/domain/verification'
import { createMember } from '@/server/demo/client'
import { askForCode, useTestServer, type Member } from '@/server/testing'

const server = useTestServer()
const HANDED_OUT = 'handed-out'

async function hire(owner: Member, mobile: string, employeeId?: number, is_allow_login: 0 | 1 = 1) {
  const login = { is_allow_login, role_id: owner.caller.role.id }
  const saved = await owner.ok(Staff, {
    action: 'SaveEmployee',
    employeeId,
    real_name: '兼职',
    sex: '女',
    status: 1,
    mobile,
    ...login,
  })
  return saved.employeeId
}

async function signInByCode(mobile: string) {
  const proof = await askForCode(server, server.anonymous, CODE_PURPOSE.signIn, mobile)
  return createMember(
    server,
    (await server.anonymous.ok(Users, { action: 'VerifyCodeLogin', mobile, ...proof })).UserInfo,
  )
}

const reset = (resetEmployeeId: number) => ({ action: 'ResetPassword', resetEmployeeId, password: HANDED_OUT }) as const

const changePassword = (oldpassword: string, newpassword: string) =>
  ({ action: 'ChangePassword', oldpassword, newpassword, repassword: newpassword }) as const
const LOCK_IT = {
  action: 'SaveSecureSetting',
  is_command_password: 1,
  is_fingerprint_password: 0,
  login_command_password: '135790',
} as const

test('an owner hired by another company can enter it and make it the default', async () => {
  const [employer, owner] = [await server.register(), await server.register()]
  const [company_id, phone] = [employer.info.CompanyId, owner.info.UserName]
  await hire(employer, phone)
  const landing = async () => (await server.signIn(phone)).info.CompanyId

  expect(await owner.ok(Users, { action: 'GetMyCompanyList' })).toMatchObject({
    create_list: [{ company_id: owner.info.CompanyId, is_default: 1 }],
    join_list: [{ company_id, book_id: employer.book.id, is_default: 0 }],
  })
  expect((await owner.ok(Users, { action: 'LoginByCompany', company_id })).UserInfo).toMatchObject({
    book_id: employer.book.id,
    UserType: 2,
  })
  expect(await owner.refused(Users, { action: 'GetBookInfo', op_book_id: employer.book.id })).toContain(
    '不属于当前公司',
  )
  await owner.ok(Users, { action: 'SetDefaultBook', op_book_id: employer.book.id })
  expect(await landing()).toBe(company_id)
  await owner.ok(Users, { action: 'SetDefaultCompany', company_id: owner.info.CompanyId })
  expect(await landing()).toBe(owner.info.CompanyId)
})

test('a password that one company handed out neither opens nor disturbs another', async () => {
  const [thief, victim] = [await server.register(), await server.register()]
  const phone = '13600000001'
  const employeeId = await hire(thief, phone)
  await thief.ok(Staff, reset(employeeId))
  // Where no other company has enrolled the employee, the password that was handed out stays.
  await signInByCode(phone)
  await hire(victim, phone)
  await expect(hire(thief, '13600000002', employeeId)).rejects.toThrow('其它公司')
  const changed = await (await server.signIn(phone, HANDED_OUT)).ok(Users, changePassword(HANDED_OUT, 'changed'))
  const early = createMember(server, changed.UserInfo)
  const [company_id, op_book_id] = [victim.info.CompanyId, victim.book.id]

  async function expectShutOut(impostor: Member) {
    const attempts = [
      { action: 'LoginByCompany', company_id },
      { action: 'StartLogin', op_book_id },
      { action: 'SetDefaultBook', op_book_id },
      { action: 'GetBookList', book_id: op_book_id },
    ]
    for (const fields of attempts) expect((await impostor.send(Users, fields)).ReturnMessage).toContain('短信验证码')
    expect((await impostor.ok(Users, { action: 'GetMyCompanyList' })).join_list[1]?.company_name).toContain('其它公司')
  }

  const holder = await signInByCode(phone)
  await holder.ok(Users, { action: 'LoginByCompany', company_id })
  await holder.ok(Users, { action: 'SetDefaultBook', op_book_id })
  await expectShutOut(early)
  await expectShutOut(await server.signIn(phone, 'changed'))
  const disturbances = [
    changePassword('changed', 'once-more'),
    LOCK_IT,
    { action: 'SetDefaultBook', op_book_id: thief.book.id },
  ]
  for (const fields of disturbances) expect((await early.send(Users, fields)).ReturnMessage).toContain('短信验证码')
  expect(await thief.refused(Staff, reset(employeeId))).toContain('其它公司')
  await holder.ok(Users, { action: 'StartLogin', op_book_id })
})

test("enrolling another company's employee takes nothing from that company, until the employee comes", async () => {
  const [employer, stranger] = [await server.register(), await server.register()]
  const phone = '13600000004'
  const [employeeId, enrolledId] = [await hire(employer, phone), await hire(stranger, phone)]
  expect(await stranger.refused(Staff, reset(enrolledId))).toContain('其它公司')
  await employer.ok(Staff, reset(employeeId))

  await (await signInByCode(phone)).ok(Users, { action: 'LoginByCompany', company_id: stranger.info.CompanyId })
  expect(await employer.refused(Staff, reset(employeeId))).toContain('其它公司')
  await employer.ok(Staff, { action: 'DeleteEmployee', employeeId })
  await stranger.ok(Staff, reset(enrolledId))
})

test('a stranger who enrolled the number first loses the account to its holder, who chooses where to land', async () => {
  const [stranger, employer] = [await server.register(), await server.register()]
  const phone = '13600000005'
  const enrolledId = await hire(stranger, phone)
  await stranger.ok(Staff, reset(enrolledId))
  const impostor = await server.signIn(phone, HANDED_OUT)
  const employeeId = await hire(employer, phone)

  const undecided = await signInByCode(phone)
  expect(await impostor.refused(Users, { action: 'StartLogin' })).toBe(SIGNED_OUT)
  await expect(server.signIn(phone, HANDED_OUT)).rejects.toThrow('密码错误')
  expect(undecided.info.needs_company).toBe(1)
  expect((await undecided.ok(Users, { action: 'StartLogin' })).UserInfo.needs_company).toBe(1)
  expect(await undecided.ok(Users, { action: 'GetMyCompanyList' })).toMatchObject({
    join_list: [{ is_default: 0 }, { is_default: 0 }],
  })
  expect(await stranger.refused(Staff, reset(enrolledId))).toContain('其它公司')

  const company_id = employer.info.CompanyId
  await undecided.ok(Users, { action: 'LoginByCompany', company_id })
  for (const { info } of [undecided, await signInByCode(phone)])
    expect((await createMember(server, info).ok(Users, { action: 'StartLogin' })).UserInfo).toMatchObject({
      CompanyId: company_id,
    })
  expect(await stranger.refused(Staff, reset(enrolledId))).toContain('其它公司')
  await employer.ok(Staff, reset(employeeId))
})

test('when the employer turns off a login, its holder is led into no company that they never entered', async () => {
  const [employer, stranger] = [await server.register(), await server.register()]
  const phone = '13600000006'
  const employeeId = await hire(employer, phone)
  const holder = await signInByCode(phone)
  await hire(stranger, phone)
  await hire(employer, phone, employeeId, 0)

  const { UserInfo, ReturnMessage } = await holder.ok(Users, { action: 'StartLogin' })
  expect([UserInfo.needs_company, ReturnMessage]).toEqual([1, expect.stringContaining('请选择公司')])
  expect((await signInByCode(phone)).info.needs_company).toBe(1)

  const chosen = { CompanyId: stranger.info.CompanyId }
  const offered = createMember(server, UserInfo)
  const entered = await offered.ok(Users, { action: 'LoginByCompany', company_id: chosen.CompanyId })
  expect(entered.UserInfo).toMatchObject(chosen)
  expect((await signInByCode(phone)).info).toMatchObject(chosen)
})

test('a former employer whom the user once chose cannot sign them out on their way to the next', async () => {
  const [former, next] = [await server.register(), await server.register()]
  const phone = '13600000007'
  const employeeId = await hire(former, phone)
  await former.ok(Staff, reset(employeeId))
  const holder = await signInByCode(phone)
  await hire(next, phone)

  const turnOnAgain = async () => {
    await hire(former, phone, employeeId, 0)
    return hire(former, phone, employeeId)
  }
  const enrolAgain = async () => {
    await former.ok(Staff, { action: 'DeleteEmployee', employeeId })
    return hire(former, phone)
  }
  for (const letInAgain of [turnOnAgain, enrolAgain]) {
    await holder.ok(Users, { action: 'SetDefaultBook', op_book_id: former.book.id })
    const letIn = await letInAgain()
    // Nor can the company enter in the holder's place.
    await expect(server.signIn(phone, HANDED_OUT)).rejects.toThrow('密码错误')
    expect(await former.refused(Staff, reset(letIn))).toContain('其它公司')
  }
  await holder.ok(Users, { action: 'LoginByCompany', company_id: next.info.CompanyId })
})

test("an account that was given someone else's number opens only the company that did it", async () => {
  const [thief, victim] = [await server.register(), await server.register()]
  const accomplice = await server.addMember(thief)
  await hire(thief, '13600000003', accomplice.employeeId)
  await hire(victim, '13600000003')
  const impostor = await server.signIn('13600000003')
  expect(await impostor.refused(Users, { action: 'StartLogin', op_book_id: victim.book.id })).toContain('短信验证码')
})

test('an employee can register a company, which ends the earlier sign-ins and their lock, and keeps the job', async () => {
  const employer = await server.register()
  const employee = await server.addMember(employer)
  const loginName = employee.info.UserName
  await employee.ok(Users, LOCK_IT)
  const proof = await askForCode(server, server.anonymous, CODE_PURPOSE.signIn, loginName)
  const { UserInfo } = await server.anonymous.ok(Users, {
    action: 'RegisterCompany',
    companyName: '自己的公司',
    loginName,
    password: 'my-own',
    repassword: 'my-own',
    ...proof,
  })

  expect(UserInfo.secure_login_mode).toBe(0)
  expect(await employee.refused(Users, { action: 'GetBookList' })).toContain('重新登录')
  expect(await employer.refused(Staff, reset(employee.employeeId))).toContain('其它公司')
  expect(await (await server.signIn(loginName, 'my-own')).ok(Users, { action: 'GetMyCompanyList' })).toMatchObject({
    create_list: [{ company_name: '自己的公司', is_default: 1 }],
    join_list: [{ company_id: employer.info.CompanyId }],
  })
})
