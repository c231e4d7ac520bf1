/** Posts actions as the app does, with the same types. The demo company and the tests are both made through it. */
import type { ActionName, DataOf, Posted, Reply, ReplyTo, ServiceFile, Services, Success } from '@/protocol/declare'
import type { UserInfo } from '@/protocol/identity/sign-in'
import { UserServiceUrl } from '@/domain/services'
import { membershipIn, passwordDigest, type Caller } from '@/server/engines/access'
import type { BackEnd } from '@/server/http/dispatcher'

export type Form = Record<string, string>

/** A back end, and the way by which a form reaches it. */
export interface Connection extends BackEnd {
  send(service: string, form: Form, requestId?: string): Promise<Reply>
}

export const LOCAL_VISIT = { address: '127.0.0.1', origin: 'http://localhost' }

export function toForm(fields: object): Form {
  const given = Object.entries(fields).filter(([, value]) => value !== undefined)
  return Object.fromEntries(given.map(([name, value]) => [name, String(value ?? '')]))
}

/** Gives the success, and throws the message of a refusal. */
export async function accepted<Data>(pending: Promise<Reply<Data>>) {
  const reply = await pending
  if (reply.ReturnValue === 'false') throw new Error(reply.ReturnMessage)
  return reply
}

type Post<Answer extends 'reply' | 'success' | 'message'> = <
  Service extends ServiceFile,
  Name extends ActionName<Service>,
  const Fields,
>(
  service: Service,
  fields: Posted<Service, Name, Fields>,
) => Promise<
  { reply: ReplyTo<Service, Name>; success: Success<DataOf<Services[Service][Name]>>; message: string }[Answer]
>

export interface Client {
  envelope: Form
  post: Post<'reply'>
  /** Throws unless the answer is "true". */
  ok: Post<'success'>
  /** Gives the message of a refusal, and throws unless there is one. */
  refused: Post<'message'>
  /** Posts anything, unchecked by types; the fields may also replace the envelope's. */
  send(service: string, fields: object, requestId?: string): Promise<Reply>
}

export function createClient(connection: Connection, info?: UserInfo): Client
export function createClient(connection: Connection, info?: UserInfo): object {
  const { APP_ACCOUNT: appAccount, APP_PASSWORD: appPassword } = connection.config
  const envelope = {
    appAccount,
    appPassword,
    apptype: 3,
    userId: info?.UserId,
    encryptKey: info?.encryptKey,
    book_id: info?.book_id,
  }
  const send = (service: string, fields: object, requestId?: string) =>
    connection.send(service, toForm({ ...envelope, ...fields }), requestId)

  async function expecting(outcome: Reply['ReturnValue'], service: string, fields: { action: string }) {
    const reply = await send(service, fields)
    if (reply.ReturnValue !== outcome)
      throw new Error(`${fields.action} answered "${reply.ReturnValue}": ${reply.ReturnMessage}`)
    return reply
  }

  return {
    envelope: toForm(envelope),
    send,
    post: send,
    ok: (service: string, fields: { action: string }) => expecting('true', service, fields),
    refused: async (service: string, fields: { action: string }) =>
      (await expecting('false', service, fields)).ReturnMessage,
  }
}

/** A signed-in user's client, with what it takes to call an engine directly. */
export interface Member extends Client {
  info: UserInfo
  /** Read afresh each time, so it shows changes to the role or the employee. */
  readonly caller: Caller
  book: Caller['book']
  userId: number
  employeeId: number
}

export function createMember(connection: Connection, info: UserInfo): Member {
  const { db, config } = connection
  const membership = () => membershipIn(db, info.UserId, info.book_id)
  const { book, employee } = membership()
  return {
    ...createClient(connection, info),
    info,
    book,
    userId: info.UserId,
    employeeId: employee.id,
    get caller() {
      return { db, config, ...LOCAL_VISIT, channel: '手机端', appVersion: '', key: info.encryptKey, ...membership() }
    },
  }
}

export async function signInMember(connection: Connection, loginName: string, password: string): Promise<Member> {
  const { UserInfo } = await createClient(connection).ok(UserServiceUrl, {
    action: 'Login',
    loginName,
    password: passwordDigest(password),
  })
  return createMember(connection, UserInfo)
}
