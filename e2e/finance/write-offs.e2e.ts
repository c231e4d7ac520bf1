import { M_CANCELLATION_TYPE } from '@/domain/codes'
import { FinanceServiceUrl } from '@/domain/services'
import type { Api } from '../support/api.ts'
import { expect, firstOf, test } from '../support/index.ts'

async function figuresOf(api: Api, keyword: string, add_type: 'receive_debt' | 'pay_debt') {
  const { CustomerList } = await api.ok(FinanceServiceUrl, { action: 'GetCustomerList', keyword, add_type })
  return { id: CustomerList[0]?.id, balance: Number(CustomerList[0]?.balance) }
}

test('a receivable is entered with its due date, and collected with an allocation that is changed once', async ({
  app,
}) => {
  const api = await app.signIn()
  const party = '青禾网店散客'
  await app.open('addReceivablePayBill', { flow_type: 12 })
  await app.fill('应收金额:', '230')
  await app.tap('请选择来往单位')
  await app.tap(party)
  await expect(app.text('请选择账期')).toBeHidden()
  await app.tap('请选择收入科目')
  await app.tap('利息收入')
  await app.tap('保存再记')
  await app.says('保存成功')
  await expect(app.text('请选择来往单位')).toBeVisible()

  await app.open('addPreReceivablePayCheck', { add_type: 'receive_debt' })
  await app.tap('请选择来往单位')
  await app.tap(party)
  await app.isOn('checkPreReceivablePayBill')
  await app.fill('自动核销总额', '120')
  await app.tap('保存')
  await app.isOn('addPreReceivablePayCheck')

  await app.tap('120')
  await expect(app.top.getByPlaceholder('输入本次核销金额')).toHaveValue('120')
  await app.fill('输入本次核销金额', '120.05')
  await app.tap('保存')
  await app.isOn('addPreReceivablePayCheck')
  await app.tap('保存账单')
  await app.says('支付账户不能为空')
  await app.tap('请选择支付账户')
  await app.tap('微信')
  await app.tap('保存账单')
  await app.says('保存成功')
  expect((await figuresOf(api, party, 'receive_debt')).balance).toBe(109.95)
})

test('an offset that starts at its allocation hands both lists to the form', async ({ app }) => {
  const api = await app.signIn()
  const party = '安吉竹海茶厂'
  const [receivables, payables] = [await figuresOf(api, party, 'receive_debt'), await figuresOf(api, party, 'pay_debt')]
  const counterparty = { payee_id: receivables.id, payee_name: party }
  await app.open('checkHgBill', { ...counterparty, check_type: 'receivable_hg_payable', is_first_entry: 1 })
  await app.fill('输入本次核销金额', '10')
  await app.tap('保存')
  await app.says('两项核销金额不相等')

  await app.fill('自动核销总额', '300')
  await app.tap('保存')
  await app.isOn('addPreReceivablePayCheck')
  await app.submit('保存账单')
  await app.isOn('home')
  expect((await figuresOf(api, party, 'receive_debt')).balance).toBe(receivables.balance - 300)
  expect((await figuresOf(api, party, 'pay_debt')).balance).toBe(payables.balance - 300)
})

test('what a colleague has meanwhile set against a negative debt is not set against it again', async ({ app }) => {
  const api = await app.signIn()
  const { id: payee_id = 0 } = await figuresOf(api, '杭州云栖酒店', 'receive_debt')
  const debt = { payee_id, date: '2025-03-01', category_id: await firstOf(api, 'incometype') }
  await api.ok(FinanceServiceUrl, { action: 'SaveReceivable', ...debt, amount: 300 })
  const { bill_id: data_id } = await api.ok(FinanceServiceUrl, { action: 'SaveReceivable', ...debt, amount: -500 })
  const credit = { data_id, cancellation_type: M_CANCELLATION_TYPE.Receive_Debt }
  const { cancellation_list } = await api.ok(FinanceServiceUrl, { action: 'GetMinusHGCancellation', ...credit })

  const page = { data_id, add_type: credit.cancellation_type, bill_amount: '-500.00', payee_name: '杭州云栖酒店' }
  await app.open('checkMinusHGPreReceivablePayBill', page)
  await app.fill('自动核销总额', '50')
  const same = { cancellation_ids: cancellation_list[0]?.id, cancellation_amount: 50 }
  await api.ok(FinanceServiceUrl, { action: 'MinusHGCancellation', ...credit, ...same })
  await app.tap('保存')
  await app.says(/剩余金额已变为/)
})
