import type { OpenPicker } from '@/app/ui/picker/channel'
import type { Responsibility, ResponsibilityLists } from '@/protocol/company/employees'

interface ResponsibilityList {
  title: string
  addText: string
  caption: string
  emptyText: string
  choose(pick: OpenPicker): Promise<Responsibility[] | undefined>
}

const entry = (data_id: number, data_name: string): Responsibility => ({ data_id, data_name })

export const RESPONSIBILITY_LISTS: Record<keyof ResponsibilityLists, ResponsibilityList> = {
  payee_data: {
    title: '我负责的公司',
    addText: '添加公司',
    caption: '来往单位名称',
    emptyText: '点击右上角添加负责来往单位',
    choose: async (pick) =>
      (await pick('commonSelectMultiCustomer'))?.selectCustomerList.map((row) => entry(row.id, row.customer_name)),
  },
  project_data: {
    title: '我负责的项目',
    addText: '添加项目',
    caption: '项目名称',
    emptyText: '点击右上角添加负责项目',
    choose: async (pick) =>
      (await pick('commonSelectMultiProject'))?.selectProjectList.map((row) => entry(row.id, row.project_name)),
  },
  department_data: {
    title: '我负责的部门',
    addText: '添加部门',
    caption: '部门',
    emptyText: '点击右上角添加负责部门',
    choose: async (pick) =>
      (await pick('commonSelectMultiDepartment'))?.selectDepartmentList.map((row) =>
        entry(row.id, row.department_name),
      ),
  },
}
