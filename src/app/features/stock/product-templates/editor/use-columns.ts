/** Adding, editing and deleting the columns of a draft, directly or by way of the library. */
import { shallowRef } from 'vue'
import { showConfirm, showToast } from '@/app/platform/feedback'
import { CONTROL, fieldOf, isSummaryRow, type CustomOrderType, type TemplateColumn } from '@/domain/template-columns'
import type { LibraryField } from '@/protocol/stock/product-templates'
import { newColumn, type FieldForm, type TemplateDraft } from './draft'
import { useLibrary } from './use-library'

/** One opening of the column popup. It closes once `confirm` gives something. */
export interface FieldPrompt {
  heading: string
  start: FieldForm
  titleOnly?: boolean
  confirm(form: FieldForm): unknown
}

const TAKEN = '该属性已存在'

export function useColumns(draft: TemplateDraft, openModule: () => CustomOrderType) {
  const library = useLibrary()
  const prompt = shallowRef<FieldPrompt>()

  const blankForm = (): FieldForm => ({
    field_title: '',
    control_type: CONTROL.number,
    module_type_arr: [openModule()],
  })
  const isInTemplate = ({ field_title }: FieldForm) =>
    [...draft.attrList, ...draft.summaryRows].some((column) => column.field_title === field_title)
  const columnOf = (entry: LibraryField) => draft.attrList.find(({ field_id }) => field_id === String(entry.field_id))

  /** A field that is there under another title counts too: two columns cannot share one value. */
  function append(entry: LibraryField, form: FieldForm) {
    if (isInTemplate(form) || columnOf(entry)) return showToast(TAKEN)
    const field_id = String(entry.field_id)
    return draft.attrList.push(newColumn({ ...form, field_id, field: entry.field || fieldOf(field_id) }))
  }

  async function addColumn(form: FieldForm) {
    if (isInTemplate(form)) return showToast(TAKEN)
    const entry = await library.findOrCreate(form)
    return entry && append(entry, form)
  }

  async function editEntry(entry: LibraryField, form: FieldForm) {
    const saved = await library.saveToLib(form, entry)
    const column = saved && columnOf(saved)
    if (column) Object.assign(column, { field_title: form.field_title, control_type: form.control_type })
    return saved
  }

  return {
    library,
    prompt,
    isInTemplate,
    openAddAttr() {
      prompt.value = { heading: '添加属性', start: blankForm(), confirm: addColumn }
    },
    openEditAttr(column: TemplateColumn) {
      const titleOnly = isSummaryRow(column)
      const heading = titleOnly ? '编辑系统列名称' : '编辑属性'
      prompt.value = { heading, start: column, titleOnly, confirm: (form) => Object.assign(column, form) }
    },
    /** From every module, not only the open one. */
    async tapDeleteAttr({ field_id }: TemplateColumn) {
      if (await showConfirm({ message: '确定删除该属性?' }))
        draft.attrList = draft.attrList.filter((column) => column.field_id !== field_id)
    },
    addFromLib(entry: LibraryField) {
      append(entry, entry.module_type_arr.length > 0 ? entry : { ...entry, module_type_arr: [openModule()] })
    },
    openAddEntry() {
      prompt.value = { heading: '新增属性到属性库', start: blankForm(), confirm: library.saveToLib }
    },
    openEditEntry(entry: LibraryField) {
      prompt.value = { heading: '编辑属性库属性', start: entry, confirm: (form) => editEntry(entry, form) }
    },
  }
}

export type Columns = ReturnType<typeof useColumns>
