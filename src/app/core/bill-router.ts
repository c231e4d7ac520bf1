/** Bills of every kind share many lists. A tap on one opens the detail page of its kind. */
import { M_FLOW_TYPE, M_PRE_CATEGORY_TYPE, toCode, type FlowType } from '@/domain/codes'
import { showToast } from '@/app/platform/feedback'
import type { PageLink } from '@/app/platform/address'
import { navigateTo } from '@/app/platform/navigation'
import { OPEN_ITEM_KINDS } from '@/domain/open-item-kinds'
import type { ModuleKey } from '@/domain/permissions'
import { badDebtKindOf } from '@/domain/write-off-kinds'
import { canView } from './permissions'

interface RoutedBill {
  id: number | string
  flow_type: number | string
  op_type?: number | string
  category_id?: number | string | null
  category_name?: string | null
  relation_type?: number | null
}

type Unnamed = Omit<RoutedBill, 'id'>
type Destination = PageLink | { refusal: string }

/** The `op_type` of a change record that tells of a deletion. */
const DELETED = 3

const { Pre_Category_Loan, Pre_Category_Deposit, Pre_Category_Goods } = M_PRE_CATEGORY_TYPE

/** The pages that a bill's id and kind are enough to open. */
type BillPage =
  | 'billDetail'
  | 'preReceivePayDetail'
  | 'preReceivePayUseDetail'
  | 'investmentDetail'
  | 'pettyCashDetail'
  | 'pettyCashUseDetail'
  | 'payTypeTransferDetail'
  | 'receivePayDetail'

function opens(page: BillPage, more?: { pre_category_type: string }) {
  return ({ id, flow_type }: RoutedBill): Destination => ({ page, query: { id, flow_type, ...more } })
}

/** The page that an advance belongs to goes by its category, and so does its module. */
function categoryOf({ category_id, category_name }: Unnamed) {
  return toCode(M_PRE_CATEGORY_TYPE, category_id) ?? advanceCategoryNamed(category_name ?? '')
}

/** The bill that opens an advance has the advance's category as its own; a later one tells it only by its name. */
function advance(bill: RoutedBill): Destination {
  const opened = toCode(M_PRE_CATEGORY_TYPE, bill.category_id)
  if (opened) return opens('preReceivePayDetail', { pre_category_type: opened })(bill)
  return opens('preReceivePayUseDetail', { pre_category_type: advanceCategoryNamed(bill.category_name ?? '') })(bill)
}

export function advanceCategoryNamed(name: string) {
  if (name.includes('借款')) return Pre_Category_Loan
  return name.includes('押金') ? Pre_Category_Deposit : Pre_Category_Goods
}

function pettyCash(bill: RoutedBill): Destination {
  return opens(bill.category_name?.includes('取用备用金') ? 'pettyCashDetail' : 'pettyCashUseDetail')(bill)
}

const DESTINATIONS: Partial<Record<FlowType, (bill: RoutedBill) => Destination>> = {
  [M_FLOW_TYPE.Income]: opens('billDetail'),
  [M_FLOW_TYPE.Expenditure]: opens('billDetail'),
  [M_FLOW_TYPE.PreReceivable]: advance,
  [M_FLOW_TYPE.PrePayable]: advance,
  [M_FLOW_TYPE.Investment]: opens('investmentDetail'),
  [M_FLOW_TYPE.Bonus]: opens('investmentDetail'),
  [M_FLOW_TYPE.PettyCash]: pettyCash,
  [M_FLOW_TYPE.TransferIn]: opens('payTypeTransferDetail'),
  [M_FLOW_TYPE.TransferOut]: opens('payTypeTransferDetail'),
  [M_FLOW_TYPE.BalanceInit]: () => ({ refusal: '初始余额没有详情页' }),
  [M_FLOW_TYPE.Receivable]: opens('receivePayDetail'),
  [M_FLOW_TYPE.Payable]: opens('receivePayDetail'),
  [M_FLOW_TYPE.BadBill]: ({ id }) => ({ page: 'badBillDetail', query: { id } }),
}

function destinationOf(bill: RoutedBill): Destination | undefined {
  if (Number(bill.op_type) === DELETED) return { refusal: '删除账单不能查看详情' }
  const kind = toCode(M_FLOW_TYPE, bill.flow_type)
  return kind && DESTINATIONS[kind]?.(bill)
}

const MODULES: Partial<Record<FlowType, ModuleKey | ((bill: Unnamed) => ModuleKey)>> = {
  [M_FLOW_TYPE.Income]: 'income_list',
  [M_FLOW_TYPE.Expenditure]: 'expenditure_list',
  [M_FLOW_TYPE.PreReceivable]: (bill) => `prereceivable_list${categoryOf(bill)}`,
  [M_FLOW_TYPE.PrePayable]: (bill) => `prepayable_list${categoryOf(bill)}`,
  [M_FLOW_TYPE.Investment]: 'investmentbonus_list',
  [M_FLOW_TYPE.Bonus]: 'investmentbonus_list',
  [M_FLOW_TYPE.PettyCash]: 'pettycash_list',
  [M_FLOW_TYPE.ApplyPettyCash]: 'pettycash_list',
  [M_FLOW_TYPE.TransferIn]: 'payment_account',
  [M_FLOW_TYPE.TransferOut]: 'payment_account',
  [M_FLOW_TYPE.BalanceInit]: 'payment_account',
  [M_FLOW_TYPE.Receivable]: 'receivable_list',
  [M_FLOW_TYPE.Payable]: 'payable_list',
  [M_FLOW_TYPE.BadBill]: ({ relation_type }) => OPEN_ITEM_KINDS[badDebtKindOf(relation_type ?? null).itemKind].module,
  [M_FLOW_TYPE.Declare]: 'reimbursement_list',
}

/** Lists and cards name bills of other modules too, and offer only those that the role may view. */
export function canOpenBill(bill: Unnamed): boolean {
  const kind = toCode(M_FLOW_TYPE, bill.flow_type)
  const module = kind && MODULES[kind]
  return module === undefined || canView(typeof module === 'function' ? module(bill) : module)
}

/** What a tap on the bill's card does, if anything. */
export function billOpener<Bill extends RoutedBill>(
  bill: Bill,
  open: (bill: Bill) => unknown = goBillDetail,
): (() => void) | undefined {
  return canOpenBill(bill) ? () => void open(bill) : undefined
}

/** A row that is not itself the bill passes the bill's id: `goBillDetail({ ...row, id: row.data_id })`. */
export function goBillDetail(bill: RoutedBill): void {
  const destination = destinationOf(bill)
  if (!destination) return
  if ('refusal' in destination) showToast(destination.refusal)
  else void navigateTo(destination.page, destination.query)
}
