import { beforeEach, expect, test, vi } from 'vitest'
import { storage } from '@/app/platform/storage'
import { postForm } from '@/app/platform/transport'
import { UserServiceUrl } from '@/domain/services'
import type { UserInfo } from '@/protocol/identity/sign-in'
import { postHttp, withinWrite } from './http'
import { linkedAccounts } from './linked-accounts'
import { enterAccount, enterBook, keepUser, signIn, signOut } from './user-change'

vi.mock('@/app/platform/navigation')
vi.mock('@/app/platform/transport')

const ANN: UserInfo = {
  UserId: 1,
  UserName: '13800000001',
  EmployeeName: '安',
  UserType: 1,
  CompanyId: 1,
  CompanyName: '甲',
  RoleName: '管理员',
  RoleValueList: [],
  role_data_list: [],
  book_id: 1,
  book_name: '总账',
  encryptKey: 'first',
  secure_login_mode: 0,
}
const BO = { ...ANN, UserId: 2, UserName: '13800000002' }
const KEYS = ['Token', 'lastUserName', 'SwitchAccountList'] as const

beforeEach(() => {
  storage.clear([])
  enterAccount(ANN)
  storage.set('Token', 'of the book')
  storage.set('lastUserName', ANN.UserName)
})

test.each([
  ['the same user signs in again', () => signIn(ANN), KEYS],
  ['they sign in to another book', () => signIn({ ...ANN, book_id: 2 }), ['lastUserName', 'SwitchAccountList']],
  ['they sign in with a handed-out password', () => signIn({ ...ANN, is_confined: 1 }), ['Token', 'lastUserName']],
  ['the book is switched', () => enterBook({ ...ANN, book_id: 2 }), ['lastUserName', 'SwitchAccountList']],
  ['the account is switched', () => enterAccount(BO), ['SwitchAccountList']],
  ['another user signs in', () => signIn(BO), []],
  ['the user logs out', () => signOut('logout'), []],
])('what survives when %s', async (_, change, survivors) => {
  await change()
  expect(KEYS.filter((key) => storage.get(key) !== undefined)).toEqual(survivors)
})

test('a new key reaches the linked account, which holds no rights, and makes the next upload ask for a token', () => {
  storage.set('FileServiceUrl', '/upload')
  keepUser({ ...ANN, encryptKey: 'second' })
  expect(storage.get('FileServiceUrl')).toBeUndefined()
  expect(linkedAccounts()).toMatchObject([{ encryptKey: 'second' }])
  expect(linkedAccounts()[0]).not.toHaveProperty('RoleValueList')
})

test('a reply from before a change is dropped, even when the book is the same one, cleared', async () => {
  vi.mocked(postForm).mockResolvedValue({ status: 200, text: '{"ReturnValue":"true"}' })
  const earlier = postHttp(UserServiceUrl, { action: 'GetUserSetting' }).then(() => 'earlier')
  enterBook(ANN)
  const later = postHttp(UserServiceUrl, { action: 'GetUserSetting' }).then(() => 'later')
  expect(await Promise.race([earlier, later])).toBe('later')
})

test.each([
  ['to whoever has gone over to another book', () => enterBook({ ...ANN, book_id: 2 }), 'told'],
  ['to nobody once another account is in use', () => enterAccount({ ...BO, encryptKey: 'second' }), 'dropped'],
  ['to nobody after a sign-out', () => signOut('logout'), 'dropped'],
])('the refusal of a write is told %s', async (_, change, outcome) => {
  vi.mocked(postForm).mockResolvedValue({ status: 200, text: '{"ReturnValue":"false","ReturnMessage":"该日期已结账"}' })
  const write = { keyFor: () => 'key' }
  const refused = withinWrite(write, () => postHttp(UserServiceUrl, { action: 'AllMessageRead' })).then(() => 'told')
  void change()
  const later = postHttp(UserServiceUrl, { action: 'GetUserSetting' }).then(() => 'dropped')
  expect(await Promise.race([refused, later])).toBe(outcome)
})
