import type { MayTake } from '@/app/platform/address'
import type { LineValues } from '@/domain/template-columns'

export interface PickedCustomGoods {
  id: number
  product_id: number
  goods_name: string
  attrs: LineValues
  main_img: string
  is_auto_calculation: string
}

declare module '@/app/ui/picker/channel' {
  interface PickerPages {
    commonSelectCustomGoods: {
      query?: MayTake<'returnType' | 'product_template_id'>
      answer: { return_type: string; goods_list: PickedCustomGoods[] }
    }
  }
}
