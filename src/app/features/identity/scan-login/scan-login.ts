import { postHttp } from '@/app/core/http'
import { accepted } from '@/app/core/replies'
import { m_scanCode } from '@/app/core/scan-code'
import { withLoading } from '@/app/platform/feedback'
import { navigateTo } from '@/app/platform/navigation'
import { topPage } from '@/app/platform/page-stack'
import { UserServiceUrl } from '@/domain/services'

/** Reads the code on a desktop's sign-in screen and, if the back end knows it, asks the user to confirm. */
export async function scanLogin(): Promise<void> {
  const page = topPage.value
  const code = await m_scanCode()
  if (code === undefined) return
  const known = await accepted(withLoading(postHttp(UserServiceUrl, { action: 'OnScanLoginQRCode', unique_id: code })))
  if (known && topPage.value === page) await navigateTo('pcLogin', { codeValue: code })
}
