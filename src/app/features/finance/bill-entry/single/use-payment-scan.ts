/** Filling the single form from a payment screenshot. What was not found on it never clears a field. */
import { SCANS, useRecognition } from '@/app/features/tools/recognition'
import { showTip } from '@/app/platform/feedback'
import { BASE_CURRENCY } from '@/domain/master-data'
import { withCurrency } from '../bill-values'
import { useCategoryList } from '../category-list'
import type { Side } from '../sides'
import { matchOcrPaytype } from './match-account'
import type { SingleForm } from './use-single-form'

export function usePaymentScan(side: Side, { bill, goods, annexes }: SingleForm) {
  const accounts = useCategoryList('paytype')

  return useRecognition(SCANS[`${side.kind}Bill`], ({ amount, date, remark, pay_type }, picture) => {
    const { currencyName } = bill.state
    const isInYuan = currencyName === '' || currencyName.includes(BASE_CURRENCY.name)
    if (isInYuan && !goods.state.on) {
      if (amount) bill.setAmount(amount)
      // The amount of a photo read before may still stand there.
      else showTip('未识别到金额，请手动填写')
    }
    if (date) bill.values.date = date
    if (remark) bill.values.remark = remark

    const account = bill.movesMoney.value && matchOcrPaytype(accounts.value, pay_type)
    if (account)
      bill.takeAccount({ ...account, category_name: withCurrency(account.category_name, account.currency_name) })
    annexes.attachments.addPictures([picture])
  })
}
