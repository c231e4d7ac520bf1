import { expect, test, vi } from 'vitest'
import { shownPrice } from '@/app/core/formatters'
import { storage } from '@/app/platform/storage'
import { postForm } from '@/app/platform/transport'
import { DEFAULT_USER_SETTING } from '@/domain/settings'
import { loadCompany } from './company-info'

vi.mock('@/app/platform/transport')

test("a price has the places that a colleague has set since, although the user's settings were lost", async () => {
  storage.set('UserSetting', DEFAULT_USER_SETTING)
  const reply = { ReturnValue: 'true', CompanyInfo: { product_decimal_point: 4 } }
  vi.mocked(postForm).mockResolvedValue({ status: 200, text: JSON.stringify(reply) })
  await loadCompany()
  expect(shownPrice('0.0125')).toBe('0.0125')
})
