/** An amount written in financial capitals: 壹佰贰拾叁元肆角伍分 is 123.45. */
import Big from 'big.js'

const DIGITS = '零壹贰叁肆伍陆柒捌玖'
const FEN_PER_YUAN = 100
const FEN_PER_UNIT: Partial<Record<string, number>> = {
  仟: 100_000,
  佰: 10_000,
  拾: 1000,
  圆: 100,
  元: 100,
  角: 10,
  分: 1,
}
/** These multiply everything read since the last of them. */
const SECTION_FACTORS: Partial<Record<string, number>> = { 万: 10_000, 亿: 100_000_000 }

/** A character that was not read leaves a unit without its digit, or ends the run before the yuan. */
const COMPLETE =
  /^(?:(?:零?[壹贰叁肆伍陆柒捌玖][仟佰拾]?[万亿]?)+[圆元])?(?:零?[壹贰叁肆伍陆柒捌玖]角)?(?:零?[壹贰叁肆伍陆柒捌玖]分)?整?$/

/** The first run of capitals in the text, as decimal text; empty when there is none, it has gaps or it is zero. */
export function amountInCapitals(text: string): string {
  // 叁 is often read as 参. Any other misread digit ends the run before its 角 or 分.
  const run = /([零壹贰叁肆伍陆柒捌玖拾佰仟万亿圆元角分整]+)(.[角分])?/.exec(text.replaceAll('参', '叁'))
  const [, capitals = '', rest] = run ?? []
  if (rest || !COMPLETE.test(capitals)) return ''
  let total = 0
  let section = 0
  let digit = 0
  for (const character of capitals) {
    const unit = FEN_PER_UNIT[character]
    const factor = SECTION_FACTORS[character]
    if (DIGITS.includes(character)) {
      digit = DIGITS.indexOf(character)
    } else if (unit) {
      section += digit * unit
      digit = 0
    } else if (factor) {
      total += (section + digit * FEN_PER_YUAN) * factor
      section = digit = 0
    }
  }
  const fen = total + section + digit * FEN_PER_YUAN
  return fen > 0 ? new Big(fen).div(FEN_PER_YUAN).toFixed(2) : ''
}
