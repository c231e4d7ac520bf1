/** The protocol over real HTTP, for what a browser test sets up or checks behind the pages. */
import { createHash } from 'node:crypto'
import { CategoryServiceUrl, UserServiceUrl } from '@/domain/services'
import type { ActionName, DataOf, Posted, ServiceFile, Services, Success } from '@/protocol/declare'
import type { UserInfo } from '@/protocol/identity/sign-in'
import { SETTINGS } from './server.ts'

export const DEMO_PHONES = { owner: '13800000001', bookkeeper: '13800000002', clerk: '13800000003' }
export type DemoRole = keyof typeof DEMO_PHONES

function poster(url: string, user?: UserInfo) {
  const identity = user && { userId: user.UserId, encryptKey: user.encryptKey, book_id: user.book_id }
  const envelope = { appAccount: 'blz-app', appPassword: SETTINGS.APP_PASSWORD, ...identity }

  /** Throws unless the answer is "true". */
  return async function ok<Service extends ServiceFile, Name extends ActionName<Service>, const Fields extends object>(
    service: Service,
    fields: Posted<Service, Name, Fields>,
  ): Promise<Success<DataOf<Services[Service][Name]>>> {
    const given = Object.entries({ ...fields, ...envelope }).filter(([, value]) => value !== undefined)
    const body = new URLSearchParams(given.map(([name, value]) => [name, String(value)]))
    const reply = await (await fetch(`${url}/api/${service}`, { method: 'POST', body })).json()
    if (reply.ReturnValue !== 'true') throw new Error(`${fields.action} was refused: ${reply.ReturnMessage}`)
    return reply
  }
}

export async function signInByApi(url: string, role: DemoRole) {
  const password = createHash('md5').update(SETTINGS.DEMO_PASSWORD).digest('hex')
  const { UserInfo: user } = await poster(url)(UserServiceUrl, {
    action: 'Login',
    loginName: DEMO_PHONES[role],
    password,
  })
  return { user, ok: poster(url, user) }
}

export type Api = Awaited<ReturnType<typeof signInByApi>>

/** The id of the book's first account, subject or kind of counterparty. */
export async function firstOf(
  { ok }: Api,
  category_type: 'paytype' | 'incometype' | 'expendituretype' | 'customertype',
) {
  const { CategoryList } = await ok(CategoryServiceUrl, { action: 'GetCategoryList', category_type })
  return Number(CategoryList[0]?.category_id)
}
