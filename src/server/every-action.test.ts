/**
 * Attacks every action in the registry, so a new one is covered without more code. An action that the demo posts is
 * attacked just before that, while its request is known to be good; any other gets a request made up for it.
 */
import { beforeAll, expect, test } from 'vitest'
import type { Form } from './demo/client'
import { DEMO_PEOPLE, playDemo } from './demo/company'
import type { Action } from './http/action'
import { allActions, findAction } from './registry'
import { useTestServer, type Member } from './testing'
import { attempt, faultsOf, type Target } from './testing/attacks/attacks'
import { fieldsOf, guessFields, namesRecords } from './testing/attacks/requests'
import { watchWrites } from './testing/attacks/trials'
import { countIdsFrom, markAllText, OWN_IDS, sampleIds, VICTIM_IDS } from './testing/attacks/twins'

const OPEN_WITHOUT_USER = [
  'Login',
  'VerifyCodeLogin',
  'PhoneNumberLogin',
  'RegisterCompany',
  'GetGraphicVerificationCode',
  'SendSMSVerificationCodeWithGraphic',
  'ForgetPassword',
  'GetSingleArticle',
  'GetCustomerService',
  'UpdateApp',
  'GetAppleTryConfig',
]

const ATTACKERS = {
  owner: { ...DEMO_PEOPLE.owner, phone: '13700000001' },
  bookkeeper: { ...DEMO_PEOPLE.bookkeeper, phone: '13700000002' },
  clerk: { ...DEMO_PEOPLE.clerk, phone: '13700000003' },
}

const server = useTestServer()
const faultsInDemo = new Map<Action, string[]>()
let victim: Member
let attacker: Member

async function attackThenSend(service: string, form: Form) {
  const action = findAction(service, form.action ?? '')
  // Wrong passwords would lock the demo's people out before they have signed in.
  if (action && !action.isPublic && !faultsInDemo.has(action))
    faultsInDemo.set(action, await faultsOf({ server, victim, action, form }))
  return server.send(service, form)
}

/** Tries the attacker's own records in each id field, since a request that succeeds reaches more of the action. */
async function madeUpTarget(action: Action): Promise<Target> {
  const target = {
    server,
    victim,
    action,
    form: { ...attacker.envelope, action: action.name, ...guessFields(action.request) },
  }
  if ((await attempt(target)).reply.ReturnValue === 'true') return target
  for (const field of Object.keys(fieldsOf(action.request)).filter(namesRecords)) {
    for (const id of sampleIds(server.db, OWN_IDS)) {
      const { reply } = await attempt(target, { [field]: id })
      if (reply.ReturnValue === 'true') return { ...target, form: { ...target.form, [field]: id } }
    }
  }
  return target
}

beforeAll(async () => {
  countIdsFrom(server.db, VICTIM_IDS)
  victim = (await playDemo(server)).owner
  markAllText(server.db)
  countIdsFrom(server.db, OWN_IDS)
  watchWrites(server.db)
  attacker = (await playDemo({ ...server, send: attackThenSend }, ATTACKERS)).owner
})

test('only the actions that come before a sign-in need no user', () => {
  expect(OPEN_WITHOUT_USER).toEqual(
    expect.arrayContaining(allActions.filter(({ isPublic }) => isPublic).map(({ name }) => name)),
  )
})

test.each(allActions)(
  '$name of $service withstands wrong keys, missing rights, foreign ids and junk',
  async (action) => {
    expect(faultsInDemo.get(action) ?? (await faultsOf(await madeUpTarget(action)))).toEqual([])
  },
)
