import { z } from 'zod'
import { M_ATTRIBUTE_TYPE } from '@/domain/codes'
import {
  byModuleFlag,
  CONTROL_TYPES,
  type ControlType,
  type CustomFieldName,
  type ModuleFlag,
} from '@/domain/custom-fields'
import { FinanceServiceUrl } from '@/domain/services'
import { declareActions, reply, type Declared } from '../declare'
import { blankable, flag, id, integer, oneOf, optionalId, paging, requiredText, text } from '../fields'

/** An entry of a record's `attribute_list`. */
export interface CustomFieldValue {
  field_id: number
  field_name: CustomFieldName
  field_title: string
  field_value: string
}

/** A field as a form shows it. The save sends `field_value` under the name `field_name`. */
export interface CustomField extends CustomFieldValue {
  control_type: ControlType
  is_required: 0 | 1
  is_num: 0 | 1
  item_option_array: { label: string; value: string }[]
}

export interface CustomFieldDefinition extends Record<ModuleFlag, 0 | 1> {
  field_id: number
  field_title: string
  control_type: ControlType
  /** The options of a "select" field, joined by commas. */
  item_option: string
  is_required: 0 | 1
  is_showlist: 0 | 1
  is_num: 0 | 1
  is_unique: 0 | 1
  sort_id: number
  /** The names of the modules that use the field, as one text. */
  used_modules: string
  module_count: number
}

export type CustomFieldParams<Value = string> = Record<CustomFieldName, Value>

/** The schema of a save that carries custom field values beside its own fields. */
export function withCustomFields<Shape extends z.ZodRawShape>(
  shape: Shape,
): z.ZodType<z.output<z.ZodObject<Shape>> & CustomFieldParams<unknown>, z.input<z.ZodObject<Shape>> & CustomFieldParams>
export function withCustomFields(shape: z.ZodRawShape): z.ZodType {
  return z.looseObject(shape)
}

const fieldId = z.object({ field_id: id('属性') })

const channel = () => oneOf(Object.values(M_ATTRIBUTE_TYPE), '使用模块')

export const customFieldActions = declareActions(FinanceServiceUrl, {
  GetAttributeForm: {
    request: z.object({ channel_id: channel(), further_channel_id: channel().optional(), data_id: optionalId() }),
    reply: reply<{ AttributeForm: CustomField[] }>(),
  },
  GetAttributeList: {
    request: z.object({ ...paging, keyword: text('关键词'), channel_id: optionalId('使用模块') }),
    reply: reply<{ AttributeList: CustomFieldDefinition[]; RecordCount: number }>(),
  },
  GetAttributeInfo: { request: fieldId, reply: reply<{ AttributeInfo: CustomFieldDefinition }>() },
  SaveAttribute: {
    request: z.object({
      field_id: optionalId('属性'),
      /** Always 1 and without meaning: the module flags say where the field is used. */
      channel_id: optionalId('使用模块'),
      field_title: requiredText('属性名称', 50),
      control_type: oneOf(CONTROL_TYPES, '属性类型'),
      item_option: text('单选项', 5000),
      is_required: flag(),
      is_showlist: flag(),
      sort_id: blankable(integer('排序', { min: 0 })),
      is_num: flag(),
      is_unique: flag(),
      ...byModuleFlag(() => flag('使用模块')),
    }),
    reply: reply<{ field_id: number }>(),
  },
  DeleteAttribute: { request: fieldId, reply: reply() },
})

declare module '../declare' {
  interface FinanceService extends Declared<typeof customFieldActions> {}
}
