import { beforeEach, expect, test, vi } from 'vitest'
import { effectScope } from 'vue'
import { showToast } from '@/app/platform/feedback'
import type { Uploaded } from './upload'
import { useAttachments } from './use-attachments'

/** The uploads under way, by file name; a test answers them in any order. */
const uploads = new Map<string, (result: Uploaded) => void>()

vi.mock('@/app/platform/feedback', () => ({ showToast: vi.fn() }))
vi.mock('./upload', () => ({
  uploadAttachment: ({ name }: File) => new Promise((resolve) => uploads.set(name, resolve)),
}))

const filesNamed = (...names: string[]) => names.map((name) => new File(['x'.repeat(2100)], name))

async function answer(name: string, result: Uploaded = { path: `/files/${name.at(0)}` }) {
  const resolve = await vi.waitUntil(() => uploads.get(name), { interval: 1 })
  uploads.delete(name)
  await Promise.resolve(resolve(result))
}

let attachments: ReturnType<typeof useAttachments>
beforeEach(() => {
  uploads.clear()
  effectScope().run(() => (attachments = useAttachments({ limit: 3 })))
})

test('the lists name new pictures first, then stored ones, then files, whatever order the results come in', async () => {
  attachments.fill([{ attach_id: 11, file_name: 'S.JPG', file_path: '/files/S', file_size: 9, file_ext: 'JPG' }])
  attachments.addFiles(filesNamed('合同,附件.pdf'))
  attachments.addPictures(filesNamed('A.png', 'B.png', 'C.png'))
  expect(showToast).toHaveBeenCalledWith('最多可上传3张图片')
  for (const name of ['合同,附件.pdf', 'B.png', 'A.png']) await answer(name)
  expect(attachments.check()).toBeUndefined()
  expect(attachments.fields()).toEqual({
    attach_id: '0,0,11,0',
    attach_filename: 'B.png,A.png,S.JPG,合同，附件.pdf',
    attach_filepath: '/files/B,/files/A,/files/S,/files/合',
    attach_filesize: '2,2,9,2100',
  })
})

test('files beyond the tenth of one choice are left out, and the user is told', () => {
  attachments.addFiles(filesNamed(...Array.from({ length: 11 }, (_, index) => `${index}.pdf`)))
  expect(attachments.files.value).toHaveLength(10)
  expect(showToast).toHaveBeenCalledWith('一次最多选择10个文件')
})

test('a result lands on its own picture after another was removed', async () => {
  attachments.addPictures(filesNamed('A.png', 'B.png'))
  await vi.waitUntil(() => uploads.size === 2, { interval: 1 })
  attachments.pictures.value.slice(0, 1).forEach(attachments.remove)
  await answer('A.png')
  await answer('B.png', { message: '' })
  expect([attachments.check(), attachments.fields().attach_filepath]).toEqual([undefined, '/files/A'])
})

test('the save is refused until every upload has succeeded', async () => {
  attachments.addFiles(filesNamed('1.pdf', '2.pdf'))
  attachments.addPictures(filesNamed('A.png'))
  expect(attachments.check()).toBe('图片正在上传中,请稍等...')
  await answer('A.png', { message: '' })
  expect(attachments.check()).toBe('部分图片上传失败,请重试或删除失败的图片')
  attachments.pictures.value.forEach(attachments.sendPicture)
  await answer('A.png')
  await answer('1.pdf')
  expect(attachments.check()).toBe('第2个文件正在上传中,请稍等...')
  await answer('2.pdf', { message: '文件过大' })
  expect(showToast).toHaveBeenCalledWith('文件过大')
  expect(attachments.check()).toBe('第2个文件上传失败,请重试或删除')
  attachments.addFiles(filesNamed('3.pdf'))
  expect([...uploads.keys()]).toEqual(['2.pdf', '3.pdf'])
})
