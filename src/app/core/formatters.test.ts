import { expect, test } from 'vitest'
import { storage } from '@/app/platform/storage'
import { DEFAULT_BOOK_SETTING, DEFAULT_USER_SETTING, ERP_FIXED_SETTINGS } from '@/domain/settings'
import { placesFor, shownPrice } from './formatters'

test.each([
  [2, 1, '0.12~50.00', 2],
  [2, 2, '0.13~50.00', 2],
  [4, 1, '0.1235~50.00', 4],
  [4, 3, '0.1234~50.00', 4],
  ['', '', '0.12~50.00', 2],
] as const)(
  'prices at %j places in mode %j read %s',
  (product_decimal_point, product_decimal_point_type, shown, places) => {
    storage.set('erpSetInfo', {
      ...DEFAULT_BOOK_SETTING,
      ...ERP_FIXED_SETTINGS,
      product_decimal_point,
      product_decimal_point_type,
    })
    expect([shownPrice('0.12345~50.00'), shownPrice(''), placesFor('price'), placesFor('quantity')]).toEqual([
      shown,
      '',
      places,
      2,
    ])
  },
)

test("a price keeps its places although the company's record was lost on the way", () => {
  storage.remove('erpSetInfo')
  storage.set('UserSetting', { ...DEFAULT_USER_SETTING, product_decimal_point: 4 })
  expect([shownPrice('0.0125'), placesFor('price')]).toEqual(['0.0125', 4])
})
