/** The shop's name stands near the top of a receipt, among greetings, times, menu headings and dishes. */
import type { Line } from '../lines'
import { highest } from '../ranking'
import { withoutWhitespace } from '../text'

const LINES_SEARCHED = 6
const BUSINESS_BONUS = 50
const FIRST_LINE_BONUS = 30

const BUSINESS_WORD =
  /超市|商[场場城]|餐[厅廳]|咖啡|集[团團]|公司|有限|专卖|專賣|连锁|連鎖|百[货貨]|中心|广场|廣場|[药藥][房店]|[医醫]院|[诊診]所/
const SHOP_SUFFIX = /[店馆堂楼轩坊家府院城市街铺]/
const DISH_CHARACTER = /[爪鱼虾蟹排汤饭面豆瓜肉菇菌卷串汁蒜丝片柳香锅鸽鹅鸭鸡牛羊腐笋茄花甲贝柱羹煲盅]/

const NEVER_A_NAME = Object.values({
  figures: /[\d¥￥.,:：()（）]/,
  time: /[年月日时分秒]/,
  greeting: /^(?:欢迎光临|谢谢惠顾|welcome|thanks)/i,
  paperwork: /^(?:收银|小票|发票)|卡号|訂單號|订单号|交易号/,
  total: /合计|總計|总计|[实實应應]付|小[计計]|找零|[优優]惠|折扣|[应應]收/,
  dishSection:
    /[凉涼][菜拌]|[热熱][菜炒]|[炖燉][品蛊盅]|[汤湯]|小炒|(?:招牌|[前主配素])菜|海[鲜鮮]|肉[类類]|素食|[卤滷]水/,
  otherSection: /主[食厨廚]|[点點]心|酒|[饮飲]料|茶[水位]|甜[品点點]|水果|其他|加料|推[荐薦]|套餐/,
  columnHeading: /^(?=.{0,6}$).*(?:[數数]量|单价|單價|金[额額]|[规規]格|[单單]位)/,
})

function couldBeShopName(text: string) {
  if (!/^.{3,30}$/.test(text) || !/[\u4e00-\u9fff]/.test(text)) return false
  if (NEVER_A_NAME.some((pattern) => pattern.test(text))) return false
  return !DISH_CHARACTER.test(text) || BUSINESS_WORD.test(text) || SHOP_SUFFIX.test(text)
}

export function findShopName(lines: readonly Line[]): string {
  const candidates = lines
    .slice(0, LINES_SEARCHED)
    .map((line, index) => ({ name: withoutWhitespace(line.text), bonus: index === 0 ? FIRST_LINE_BONUS : 0 }))
    .filter(({ name }) => couldBeShopName(name))
  const best = highest(
    candidates,
    ({ name, bonus }) => name.length + bonus + (BUSINESS_WORD.test(name) ? BUSINESS_BONUS : 0),
  )
  return best?.name ?? ''
}
