/** Books with short ways to enter, post, dispose of and read assets over HTTP. */
import dayjs from 'dayjs'
import { AssetServiceUrl } from '@/domain/services'
import type { assetActions } from '@/protocol/assets/assets'
import type { RequestOf } from '@/protocol/declare'
import { recordUpload } from '@/server/engines/attachments'
import type { TestServer } from '@/server/testing'
import { openBooks } from '@/server/testing/books'

export type AssetFields = Partial<RequestOf<typeof assetActions.SaveAsset>>
export type DisposalFields = Partial<RequestOf<typeof assetActions.AssetDisposal>>

export const monthsAgo = (count: number) => dayjs().subtract(count, 'month').format('YYYY-MM')

export async function openRegister(server: TestServer) {
  const books = await openBooks(server)
  const { owner, subject } = books
  /** A machine of 6000 that loses 450 a month. */
  const machine = (fields: AssetFields = {}) =>
    ({
      action: 'SaveAsset',
      num: 1,
      asset_name: '机器',
      category_id: subject('机器设备'),
      original_value: 6000,
      is_depreciation: 1,
      residual_value_rate: 10,
      estimate_month: 12,
      depreciation_type_id: subject('差旅费'),
      ...fields,
    }) as const
  const enterAll = async (fields?: AssetFields) => (await owner.ok(AssetServiceUrl, machine(fields))).assetIds
  const posting = (month: string, ...ids: number[]) =>
    ({ action: 'AssetDepreciationCalc', month, ids: ids.join() }) as const

  return {
    ...books,
    machine,
    enterAll,
    enter: async (fields?: AssetFields) => Number((await enterAll(fields))[0]),
    asset: async (assetId: number, by = owner) =>
      (await by.ok(AssetServiceUrl, { action: 'GetAssetInfo', assetId })).AssetInfo,
    log: async (asset_id: number) => (await owner.ok(AssetServiceUrl, { action: 'GetAssetLog', asset_id })).LogList,
    posting,
    post: (month: string, ...ids: number[]) => owner.ok(AssetServiceUrl, posting(month, ...ids)),
    /** For 5000, of which 3000 come in at once. */
    sale: (id: number, fields: DisposalFields = {}) =>
      ({
        action: 'AssetDisposal',
        id,
        disposal_amount: 5000,
        pay_amount: 3000,
        bill_date: '2025-03-10',
        payee_id: books.customer,
        category_id_arr: `[${subject('其他收入')}]`,
        paytype_id: books.bank,
        sponsor_id: owner.employeeId,
        ...fields,
      }) as const,
    /** The fields that attach a freshly uploaded file. */
    paper(name: string) {
      const storedName = `${owner.book.id}-${name}`
      recordUpload(owner.book, { storedName, size: 1 })
      return { attach_id: '0', attach_filename: name, attach_filepath: storedName, attach_filesize: '1' }
    },
  }
}
