import { CustomerServiceUrl } from '@/domain/services'
import { categories, counterparties } from '@/server/db/tables/master-data'
import { demoStep } from '@/server/demo'

const COUNTERPARTIES = [
  { name: '杭州云栖酒店', label: '客户', group: '杭州本地', contact: '陈经理' },
  { name: '上海澄心食品有限公司', label: '客户', group: '外地', contact: '顾晓岚' },
  { name: '宁波海曙便利连锁', label: '客户', group: '外地', contact: '方志远' },
  { name: '青禾网店散客', label: '客户', group: '线上渠道', contact: '' },
  { name: '安吉竹海茶厂', label: '供应商', group: '外地', contact: '罗厂长' },
  { name: '临安山核桃合作社', label: '供应商', group: '杭州本地', contact: '章大勇' },
  { name: '义乌彩印包装', label: '供应商', group: '外地', contact: '何敏' },
  { name: '迅达物流', label: '物流商', group: '杭州本地', contact: '马师傅' },
  { name: '西溪创意园物业', label: '房东', group: '杭州本地', contact: '吴主任' },
]

const ADDRESS = {
  address: '文三路88号',
  area_name_arr: ['浙江省', '杭州市', '西湖区'],
  area_code_arr: ['330000', '330100', '330106'],
}

export default [
  demoStep('master data', async ({ owner, clerk, idOf }) => {
    for (const [index, { name, label, group, contact }] of COUNTERPARTIES.entries()) {
      const mobile = `1390000100${index}`
      const isLocalCustomer = label === '客户' && group === '杭州本地'
      await owner.ok(CustomerServiceUrl, {
        action: 'SaveCustomer',
        customer_name: name,
        customer_type: idOf(categories, label),
        category_id: idOf(categories, group),
        contact_man: contact,
        mobile,
        invoice_title: name,
        receivable_account_period_rule1: 30,
        payable_account_period_rule1: 45,
        employee_ids: JSON.stringify(label === '客户' ? [clerk.employeeId] : []),
        address_list: JSON.stringify(isLocalCustomer ? [{ ...ADDRESS, consignee: contact, mobile }] : []),
      })
    }

    const addByMistake = async (customer_name: string) => {
      const customer = { customer_name, customer_type: idOf(categories, '客户') }
      return (await owner.ok(CustomerServiceUrl, { action: 'SaveCustomer', ...customer })).customerId
    }
    await owner.ok(CustomerServiceUrl, { action: 'DeleteCustomer', customerId: await addByMistake('新客户') })
    await owner.ok(CustomerServiceUrl, {
      action: 'MergeCustomer',
      customer_id: await addByMistake('云栖酒店'),
      to_customer_id: idOf(counterparties, '杭州云栖酒店'),
    })
  }),
]
