// @vitest-environment happy-dom
import { expect, test } from 'vitest'
import type { VersionInfo } from '@/protocol/shell/upgrade'
import { upgradeOffer } from './offer'

const API_ROOT = 'http://office.lan:8080/api/'
const RELEASE = { NeedUpdate: 'true', IsHomeShowDialog: 'true', DownloadUrl: 'https://example.com/app.apk' }
const offerOf = (info: Partial<VersionInfo>) => upgradeOffer({ ...RELEASE, ...info }, 'home', API_ROOT)

test('only a needed upgrade is offered, and only on the screens that it names', () => {
  expect(offerOf({ NeedUpdate: 'false' })).toBeUndefined()
  expect(upgradeOffer(RELEASE, 'login', API_ROOT)).toBeUndefined()
  expect(offerOf({ UpdateLog: '一\\n二' })).toMatchObject({ notes: '一\n二', isWholePackage: true })
})

test.each([
  ['false', false],
  ['true', true],
  ['', true],
])('IsForceUpdate %j is forced: %s', (IsForceUpdate, isForced) => {
  expect(offerOf({ IsForceUpdate })).toMatchObject({ isForced })
})

test.each([
  '',
  ' ',
  'javascript:alert(1)',
  'data:text/html,x',
  'file:///app.apk',
  'http://other.lan/app.apk',
  '//other.lan/app.apk',
  'http://office.lan/app.apk',
])('the address %j is not trusted', (DownloadUrl) => expect(offerOf({ DownloadUrl })).toBe('badAddress'))

test("an address on the back end's own origin needs no HTTPS", () => {
  expect(offerOf({ DownloadUrl: '/app.apk' })).toMatchObject({ url: new URL('http://office.lan:8080/app.apk') })
})
