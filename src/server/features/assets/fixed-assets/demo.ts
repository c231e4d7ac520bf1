import dayjs from 'dayjs'
import { DISPOSAL_TYPE } from '@/domain/assets'
import { AssetServiceUrl, CustomerServiceUrl } from '@/domain/services'
import { accounts, categories, departments } from '@/server/db/tables/master-data'
import { demoStep } from '@/server/demo'

const ASSETS = [
  { asset_name: '茶叶分装机', specific: 'FZ-200', kind: '机器设备', department: '采购部', value: 12_000, months: 60 },
  { asset_name: '厢式货车', specific: '1.5吨', kind: '运输工具', department: '销售部', value: 86_000, months: 96 },
  {
    asset_name: '笔记本电脑',
    specific: '14英寸',
    kind: '电子设备',
    department: '销售部',
    value: 5600,
    months: 36,
    num: 2,
  },
  { asset_name: '会议桌', specific: '3.2米', kind: '办公家具', department: '行政部', value: 2400, months: 0 },
]
const RESIDUAL_RATE = 5
const OPENING_MONTHS = 12

export default [
  demoStep('documents', async ({ bookkeeper, clerk, idOf, daysAgo }) => {
    const { ok } = bookkeeper
    const monthsAgo = (count: number) => dayjs(daysAgo(0)).subtract(count, 'month')

    const ids: number[] = []
    for (const { kind, department, value, months, num = 1, ...names } of ASSETS) {
      const depreciation = months > 0 && {
        is_depreciation: 1,
        residual_value_rate: RESIDUAL_RATE,
        estimate_month: months,
        account_period: monthsAgo(2).format('YYYY-MM-01'),
        begin_depreciated_month: OPENING_MONTHS,
        begin_depreciated_amount: Math.round((num * value * (100 - RESIDUAL_RATE) * OPENING_MONTHS) / (100 * months)),
        depreciation_type_id: idOf(categories, '折旧费'),
      }
      const { assetIds } = await ok(AssetServiceUrl, {
        action: 'SaveAsset',
        ...names,
        ...depreciation,
        num,
        sn_type: 'auto',
        original_value: value,
        category_id: idOf(categories, kind),
        department_id: idOf(departments, department),
        begin_date: monthsAgo(OPENING_MONTHS + 2).format('YYYY-MM-08'),
      })
      ids.push(...assetIds)
    }
    const [machine = 0, van = 0, laptop = 0, spareLaptop = 0] = ids

    for (const month of [2, 1].map((count) => monthsAgo(count).format('YYYY-MM'))) {
      await ok(AssetServiceUrl, {
        action: 'AssetDepreciationCalc',
        month,
        ids: [machine, van, laptop, spareLaptop].join(),
      })
    }
    await ok(AssetServiceUrl, {
      action: 'AssetReceive',
      id: laptop,
      type: 'receive',
      employee_id: clerk.employeeId,
      action_time: daysAgo(20),
      remark: '外出拜访客户使用',
    })

    const buyer = { customer_name: '城西二手设备行', customer_type: idOf(categories, '客户') }
    await ok(AssetServiceUrl, {
      action: 'AssetDisposal',
      id: machine,
      disposal_type: DISPOSAL_TYPE.Sale,
      disposal_amount: 8000,
      pay_amount: 5000,
      bill_date: daysAgo(3),
      account_period: daysAgo(-27),
      payee_id: (await ok(CustomerServiceUrl, { action: 'SaveCustomer', ...buyer })).customerId,
      category_id_arr: `[${idOf(categories, '其他收入')}]`,
      paytype_id: idOf(accounts, '工商银行'),
      sponsor_id: bookkeeper.employeeId,
      remark: '更换新设备，旧机出售',
    })

    const mistake = { asset_name: '误录的打印机', num: 1, category_id: idOf(categories, '电子设备') }
    const [assetId = 0] = (await ok(AssetServiceUrl, { action: 'SaveAsset', ...mistake })).assetIds
    await ok(AssetServiceUrl, { action: 'DeleteAsset', assetId })
  }),
]
