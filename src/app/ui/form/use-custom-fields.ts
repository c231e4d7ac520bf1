/** The book's own fields on a form. A form whose fields failed to load sends none, which leaves the stored values. */
import { ref } from 'vue'
import { postHttp } from '@/app/core/http'
import { createRounds } from '@/app/core/latest'
import { accepted } from '@/app/core/replies'
import type { AttributeChannel } from '@/domain/codes'
import { FinanceServiceUrl } from '@/domain/services'
import { m_isBigZero, m_isEmptyValue } from '@/domain/values'
import type { CustomField, CustomFieldParams } from '@/protocol/company/custom-fields'

type RecordId = number | string | undefined

/** With `recordId` the fields come with that record's values. */
export function useCustomFields(channel: AttributeChannel | undefined, recordId?: RecordId) {
  const items = ref<CustomField[]>([])
  const rounds = createRounds()

  /** Fetches the fields anew: for another channel, or after the user has edited their definitions. */
  async function load(channel_id = channel, id: RecordId = recordId) {
    if (!channel_id) return
    const isLatest = rounds.begin()
    const data_id = m_isBigZero(id) ? id : undefined
    const reply = await accepted(postHttp(FinanceServiceUrl, { action: 'GetAttributeForm', channel_id, data_id }), {
      tell: false,
    })
    if (reply && isLatest()) items.value = reply.AttributeForm
  }

  void load()

  return {
    items,
    load,
    check(): string | undefined {
      const missing = items.value.find((item) => Number(item.is_required) === 1 && m_isEmptyValue(item.field_value))
      return missing && `${missing.field_title}不能为空`
    },
    fields: (): CustomFieldParams => Object.fromEntries(items.value.map((item) => [item.field_name, item.field_value])),
    reset() {
      for (const item of items.value) item.field_value = ''
    },
  }
}

export type CustomFields = ReturnType<typeof useCustomFields>
