import { expect, it } from 'vitest'
import { sheet } from './parsers/sheet.fixture'
import { SCANS } from './scans'

it.each([
  ['the total below the surcharge', ['金额|18.80元', '燃油附加费|1.00元', '实收|19.80元'], '19.80'],
  ['the total above its parts', ['合计|20元', '车费|19元', '附加费|1元'], '20'],
  ['no fare whose total was not read', ['金额|18.80元', '燃油附加费|1.00元', '预约服务费|0.00元', '实收'], ''],
  ["no fare where the total's label was not read", ['金额|18.80元', '附加费|1.00元', '|19.80元'], ''],
  ['no fare to which a yuan is added', ['金额|18.80元', '附加费|+1元'], ''],
  ['no surcharge whose fare was not read', ['金额', '燃油附加费|1.00元'], ''],
  ['no fare without its toll', ['金额|18.80元', '过路费|5.00元'], ''],
  ['the total above its parts, without its label', ['总|19.80元', '车费|18.80元', '附加费|1元'], '19.80'],
  ['a fare that holds its surcharge', ['金额|18.80元', '含燃油附加费1元', '其中等候费|3.20元'], '18.80'],
  ['a fare above what makes it up', ['金额|18.80元', '附加费|0.00元', '里程数|6.4', '起步价|10.00元'], '18.80'],
  ['a fare beside other figures', ['金额|计价|公里', '18.80|2.10|7.50'], '18.80'],
  ['a fare, not the balance of the card that paid it', ['金额|￥18.80', '原额|￥30.00', '余额|￥11.20'], '18.80'],
])("takes from a taxi's ticket %s", (_, rows, amount) => {
  const ticket = sheet('出租汽车专用发票', '日期|2024-03-05', '单价|2.40元', ...rows)
  expect(SCANS.expenditureBill.read(ticket)).toMatchObject({ amount })
})

it('takes a toll from its own ticket', () => {
  const ticket = sheet('通行费专用发票', '日期|2024-03-05', '里程|88公里', '过路费|35.00元')
  expect(SCANS.expenditureBill.read(ticket)).toMatchObject({ amount: '35.00' })
})
