import { canAdd, canDelete, canEdit } from '@/app/core/permissions'
import { useForm } from '@/app/ui/form/use-form'
import type { RecordLoad } from '@/app/ui/form/use-record-load'
import { isPositive, isBlankOrZero } from '@/domain/values'
import type { Reply, Success } from '@/protocol/declare'
import { KINDS, type EntryKind } from './kinds'

export const SOON = { after: 1000 }

interface EntryForm<Loaded extends Success> {
  id: number
  name(): string
  load: RecordLoad<Loaded>
  save(): Promise<Reply>
  remove(): Promise<Reply>
}

/** Gives the props of the form's page. */
export function useEntryForm<Loaded extends Success>(kind: EntryKind, entry: EntryForm<Loaded>) {
  const { noun, module } = KINDS[kind]
  const isEdit = isPositive(entry.id)
  const form = useForm({
    load: { when: isEdit, ...entry.load },
    checks: [[() => isBlankOrZero(entry.name()), `${noun}名称不能为空`]],
    save: entry.save,
    changes: [kind],
    success: '保存成功',
    leave: SOON,
    remove: isEdit &&
      canDelete(module) && { confirm: '确定删除吗？', request: entry.remove, success: '删除成功', leave: SOON },
  })
  return { form, title: `${isEdit ? '编辑' : '新增'}${noun}`, noSave: !(isEdit ? canEdit : canAdd)(module) }
}
