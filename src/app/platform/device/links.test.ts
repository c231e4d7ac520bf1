import { expect, test, vi } from 'vitest'
import { saveFile } from './links'

const save = () => saveFile(new Blob(['%PDF']), '合同.pdf')

test('a file never takes the place of the app on an iPhone’s home screen', async () => {
  const download = vi.spyOn(HTMLAnchorElement.prototype, 'click')
  const share = vi.fn()
  vi.stubGlobal('navigator', { standalone: true, canShare: () => true, share })
  expect(await save()).toBe('shared')
  expect(share.mock.lastCall?.[0].files[0].name).toBe('合同.pdf')

  share.mockRejectedValueOnce(new DOMException('The user closed the sheet', 'AbortError'))
  expect(await save()).toBe('cancelled')
  share.mockRejectedValueOnce(new DOMException('The tap was too long ago', 'NotAllowedError'))
  await expect(save()).rejects.toThrow()
  expect(download).not.toHaveBeenCalled()
})

test('nothing counts as saved in WeChat, which blocks downloads', async () => {
  vi.stubGlobal('navigator', { userAgent: 'Mozilla/5.0 (iPhone) Mobile/15E148 MicroMessenger/8.0.49' })
  await expect(save()).rejects.toThrow()
})
