import { showAlert } from '@/app/platform/feedback'
import { SIGN_IN_NOTICE } from '@/domain/passwords'
import type { Refused } from '@/protocol/declare'

/** Shows the notice that a refused sign-in may carry, and says whether it did. */
export function showNotice({ ReturnMessage, ReturnData = '' }: Refused): boolean {
  if (ReturnMessage !== SIGN_IN_NOTICE) return false
  void showAlert({ title: '温馨提示', message: ReturnData, confirmText: '我知道了' })
  return true
}
