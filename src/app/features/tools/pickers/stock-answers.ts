/** The pickers of the stock side. Each answers with the `returnType` that it was given, or with its usual one. */
import type { MayTake } from '@/app/platform/address'
import type { GoodsClassKind } from '@/domain/goods'
import type { RecordAnswer } from './answers'

type Typed = MayTake<'returnType'>

/** A vice unit is held by its name alone. */
export interface ChosenViceUnit {
  name: string
  /** Main units in one of it, as typed. */
  ratio: string
  is_default: 0 | 1
}

interface UnitAnswer {
  return_type: string
  unit_id: number
  unit_name: string
}

/** The name is the whole path, and the list holds its ids from the first level down. */
interface ClassAnswer extends RecordAnswer<string> {
  category_id_list: number[]
}

declare module '@/app/ui/picker/channel' {
  interface PickerPages {
    commonSelectErpUnit: { query?: Typed; answer: UnitAnswer }
    selectMultiErpUnit: {
      /** `viceUnitList` is the JSON text of the present vice units. */
      query: MayTake<'unitId' | 'unitName' | 'viceUnitList'>
      answer: UnitAnswer & { is_multi_unit: '1'; sub_unit_list: ChosenViceUnit[] }
    }
    commonSelectErpGoodsClassify: {
      query?: Typed & { product_type?: GoodsClassKind } & MayTake<'product_template_id'>
      answer: ClassAnswer
    }
    commonSelectWarehouse: {
      query?: Typed
      answer: { return_type: string; warehouse_id: number; warehouse_name: string }
    }
    commonSelectChannel: { query?: Typed; answer: RecordAnswer<string> }
    /** Open it through `editText`. */
    erpUEditor: {
      query?: Typed & MayTake<'title' | 'content'>
      answer: { return_type: string; html: string; text: '' }
    }
  }
}
