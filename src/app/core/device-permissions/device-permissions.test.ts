// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from 'vitest'
import { deviceAccess } from '@/app/platform/device/access'
import { isIos } from '@/app/platform/device/system'
import { showConfirm } from '@/app/platform/feedback'
import { requestAppPermission } from '.'

vi.mock('@/app/platform/device/system')
vi.mock('@/app/platform/feedback', () => ({ showConfirm: vi.fn() }))
beforeEach(() => void vi.resetAllMocks())

test.each([
  ['unasked', true, []],
  ['denied', false, [{ message: '相机权限未开启,确定去开启相机权限吗?' }]],
] as const)('on iOS a camera that is %s is granted: %s', async (state, granted, dialogs) => {
  vi.mocked(isIos).mockReturnValue(true)
  vi.spyOn(deviceAccess.camera, 'state').mockResolvedValue(state)
  expect(await requestAppPermission('摄像头', { toSet: true })).toBe(granted)
  expect(vi.mocked(showConfirm).mock.calls.flat()).toEqual(dialogs)
})

test('elsewhere each request explains itself until its own answer comes, and a failure is a refusal', async () => {
  let answerCamera: (granted: boolean) => void = () => {}
  vi.spyOn(deviceAccess.camera, 'request').mockReturnValue(new Promise((resolve) => (answerCamera = resolve)))
  vi.spyOn(deviceAccess.bluetooth, 'request').mockRejectedValue(new Error('no adapter'))

  const camera = requestAppPermission('摄像头')
  expect(await requestAppPermission('蓝牙')).toBe(false)
  expect(document.body.textContent).toContain('快速扫码登录')
  expect(document.body.textContent).not.toContain('蓝牙打印机')

  answerCamera(true)
  expect(await camera).toBe(true)
  expect(document.body.textContent).toBe('')
  expect(showConfirm).not.toHaveBeenCalled()
})
