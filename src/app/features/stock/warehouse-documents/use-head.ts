/** What the forms of a stock-take and of a transfer both hold beside their lines. */
import { proxyRefs, ref } from 'vue'
import { usePage } from '@/app/platform/page'
import { useAttachments } from '@/app/ui/attachments/use-attachments'
import { today } from '@/domain/dates'
import type { Named } from '@/domain/master-data'
import { isPositive } from '@/domain/values'
import type { HeadInfo } from '@/protocol/stock/warehouse-documents'

export function useHead() {
  const { id = '' } = usePage<'addErpGoodsStockPan' | 'addErpGoodsStockTransfer'>().query
  const isEdit = isPositive(id)
  const warehouse = ref<Named>()
  const date = ref(isEdit ? '' : today())
  const employee = ref<Named>()
  const remark = ref('')
  const attachments = useAttachments()

  function fill(record: HeadInfo) {
    warehouse.value = { id: record.warehouse_id, name: record.warehouse_name }
    date.value = record.date
    employee.value = { id: record.employee_id, name: record.employee_name }
    remark.value = record.remark
    attachments.fill(record.attach_list)
  }

  const fields = () => ({
    warehouse_id: warehouse.value?.id ?? '',
    warehouse_name: warehouse.value?.name,
    date: date.value,
    employee_id: employee.value?.id ?? '',
    employee_name: employee.value?.name,
    remark: remark.value,
    ...attachments.fields(),
  })

  return proxyRefs({ id: isEdit ? id : '0', isEdit, warehouse, date, employee, remark, attachments, fill, fields })
}
