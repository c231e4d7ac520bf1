/** Reaching someone: by a call, or by copying an id to paste into another app. */
import { shallowRef } from 'vue'
import { copyText } from '@/app/platform/device/clipboard'
import { dial } from '@/app/platform/device/links'
import { showToast } from '@/app/platform/feedback'
import { UserServiceUrl } from '@/domain/services'
import { defaultContacts } from './config'
import { requestAppPermission } from './device-permissions'
import { postHttp } from './http'
import { accepted } from './replies'

const NOT_GIVEN = '暂未提供该联系方式'

export async function callPhone(number: string): Promise<void> {
  if (!number) showToast(NOT_GIVEN)
  else if (await requestAppPermission('电话')) dial(number)
}

export async function copyWithToast(text: string, done = '已复制到剪贴板'): Promise<void> {
  if (!text) showToast(NOT_GIVEN)
  else showToast((await copyText(text)) ? done : '复制失败')
}

/** Customer service as the back end gives it; until then, or if it fails, as the app's settings do. */
export function useContacts() {
  const contacts = shallowRef(defaultContacts)
  void accepted(postHttp(UserServiceUrl, { action: 'GetCustomerService' }), { tell: false }).then((reply) => {
    if (reply) contacts.value = reply.CustomerService
  })
  return contacts
}
