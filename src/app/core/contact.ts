/** Reaching someone: by a call, or by copying an id to paste into another app. */
import { copyText } from '@/app/platform/device/clipboard'
import { dial } from '@/app/platform/device/links'
import { showToast } from '@/app/platform/feedback'
import { requestAppPermission } from './device-permissions'

const NOT_GIVEN = '暂未提供该联系方式'

export async function callPhone(number: string): Promise<void> {
  if (!number) showToast(NOT_GIVEN)
  else if (await requestAppPermission('电话')) dial(number)
}

export async function copyWithToast(text: string, done = '已复制到剪贴板'): Promise<void> {
  if (!text) showToast(NOT_GIVEN)
  else showToast((await copyText(text)) ? done : '复制失败')
}
