import { and, desc, eq, inArray } from 'drizzle-orm'
import { ASSET_LOG_TYPE, ASSET_STATUS, HANDOVERS } from '@/domain/assets'
import { ATTACHMENT_KIND } from '@/domain/attachments'
import { assetActions } from '@/protocol/assets/assets'
import { refuse } from '@/server/db/refusal'
import { matching, onDays } from '@/server/db/search'
import { employeeRecords, listRights } from '@/server/engines/access'
import { attachmentsOf, saveAttachments } from '@/server/engines/attachments'
import { toActionList } from '@/server/engines/audit'
import { logDocument, removeDocuments, versionOf } from '@/server/engines/documents'
import { action } from '@/server/http/action'
import { ASSET, assetPage, assetRecords, assetRow, assetsFound, assetTotals } from '../assets'
import { disposeOf } from '../disposal'
import { disposalBillsOf } from '../disposal-bills'
import { assetLogPage, logAsset } from '../log'
import { assetFor, assetOperations } from '../operations'
import { editAsset, registerAssets } from '../save'
import { assets } from '../tables'

export const getAssetList = action(assetActions.GetAssetList, {
  right: listRights('asset_list'),
  run({ book }, search) {
    const where = and(
      assetsFound(search),
      search.status ? inArray(assets.status, search.status) : undefined,
      matching(assets.holderId, search.employee_id),
      onDays(assets.createdAt, search.start_time, search.end_time),
    )
    const exactFirst = search.keyword ? [desc(eq(assets.number, search.keyword))] : []
    return { AssetList: assetPage(book, where, [...exactFirst, desc(assets.id)], search), ...assetTotals(book, where) }
  },
})

export const getAssetInfo = action(assetActions.GetAssetInfo, {
  right: ['asset_list', 'view'],
  run(caller, { assetId }) {
    const asset = assetRecords.get(caller.book, assetId)
    return {
      AssetInfo: {
        ...assetRow(caller.book, assetId),
        ...disposalBillsOf(caller, asset),
        attach_list: attachmentsOf(caller, assetId),
        ...versionOf(caller.book, ASSET, asset),
        action_list: toActionList(assetOperations(caller, asset)),
      },
    }
  },
})

export const saveAsset = action(assetActions.SaveAsset, {
  right: ({ assetId }) => ['asset_list', assetId ? 'edit' : 'add'],
  run(caller, form) {
    const { assetId } = form
    const saved = assetId ? [editAsset(caller, assetFor(caller, assetId, 'edit'), form)] : registerAssets(caller, form)
    return { assetIds: saved.map(({ id }) => id) }
  },
})

export const deleteAsset = action(assetActions.DeleteAsset, {
  right: ['asset_list', 'delete'],
  run(caller, { assetId }) {
    const asset = assetFor(caller, assetId, 'delete')
    removeDocuments(caller.book, ASSET, eq(assets.id, asset.id))
    logDocument(caller, ASSET, asset, '删除')
  },
})

const HANDOVER_EFFECTS = {
  receive: { status: ASSET_STATUS.InUse, logType: ASSET_LOG_TYPE.Received },
  return: { status: ASSET_STATUS.Idle, logType: ASSET_LOG_TYPE.Returned },
}

export const assetReceive = action(assetActions.AssetReceive, {
  right: 'by record',
  run(caller, form) {
    const { book } = caller
    const { type, action_time, remark } = form
    const asset = assetFor(caller, form.id, type)
    const isTaken = type === 'receive'
    if (!isTaken && form.holder_id !== null && form.holder_id !== asset.holderId)
      refuse('该资产已转由他人领用，请重新打开后再退还')
    const person = employeeRecords.get(book, (isTaken ? form.employee_id : asset.holderId) ?? refuse('请选择领用人'))
    if (isTaken && person.hasLeft) refuse('该员工已离职，不能领用资产')

    const { status, logType } = HANDOVER_EFFECTS[type]
    assetRecords.update(book, asset, { status, holderId: isTaken ? person.id : null })
    const deed = `${person.name}于${action_time}${HANDOVERS[type]}`
    const entry = logAsset(book, asset, logType, deed, remark && `备注：${remark}`)
    saveAttachments(caller, { kind: ATTACHMENT_KIND.AssetLog, id: entry.id }, form)
    logDocument(caller, ASSET, asset, HANDOVERS[type])
  },
})

export const assetDisposal = action(assetActions.AssetDisposal, {
  right: ['asset_list', 'edit'],
  run(caller, form) {
    const asset = assetFor(caller, form.id, 'disposal')
    disposeOf(caller, asset, form)
    logDocument(caller, ASSET, asset, '处置')
    return { ReturnMessage: '处置成功' }
  },
})

export const getAssetLog = action(assetActions.GetAssetLog, { right: listRights('asset_list'), run: assetLogPage })
