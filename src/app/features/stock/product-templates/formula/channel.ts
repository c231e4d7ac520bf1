/** How a formula gets to the page that edits it, and back. */
import { useEvent } from '@/app/platform/events'
import { navigateTo } from '@/app/platform/navigation'
import { storage } from '@/app/platform/storage'
import type { CalculationType, FormulaToken, TemplateColumn } from '@/domain/template-columns'

export type OfferedColumn = Pick<TemplateColumn, 'field_id' | 'field' | 'field_title' | 'control_type'>

declare module '@/app/platform/storage' {
  interface Stored {
    /** `formula_list` is JSON text. */
    temp_formula_page_data: { formula_list: string; attrs: OfferedColumn[] }
  }
}

declare module '@/app/platform/events' {
  interface Events {
    [channel: `${string}ruleSetting`]: {
      return_type: 'rule_setting'
      field_id: string
      formula_list: FormulaToken[]
      calculation_type: CalculationType
    }
  }
}

/** Whatever has a formula: a column, or one of its rules. */
interface Holder {
  formula_list: FormulaToken[]
}

export type EditFormula = (holder: Holder) => void

const spageName = 'addCustomGoodsTemplate'

/** The opener's side. The holder takes the new formula, unless the user comes back without saving. */
export function useFormulaPage(
  edited: () => OfferedColumn | undefined,
  offered: () => readonly OfferedColumn[],
): EditFormula {
  let waiting: Holder | undefined

  useEvent(`${spageName}ruleSetting`, ({ formula_list }) => {
    if (waiting) waiting.formula_list = formula_list
    waiting = undefined
  })

  return (holder) => {
    waiting = holder
    storage.set('temp_formula_page_data', {
      formula_list: JSON.stringify(holder.formula_list),
      attrs: offered().map(({ field_id, field, field_title, control_type }) => ({
        field_id,
        field,
        field_title,
        control_type,
      })),
    })
    const { field_id = '0', field_title = '' } = edited() ?? {}
    void navigateTo('customGoodsTemplateRule', { spageName, field_id, field_title })
  }
}
