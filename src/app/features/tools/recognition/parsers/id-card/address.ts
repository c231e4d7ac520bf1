/** The address fills one or two lines of the card. All texts here are without whitespace. */
import { captured, firstFound } from '../text'
import { ADDRESS_CHARACTER, isAddressLine, isFieldLabel } from './card-lines'
import { fixProvince } from './province'

/** 住址, with its usual misreadings. */
const ADDRESS_LABEL = /[住往位][:：]*[址此地][:：]*(.*)/
const LONGEST_LINE = 30

function withContinuation(firstPart: string, next = '') {
  const continues = /[\u4e00-\u9fa5]/.test(next) && !isFieldLabel(next) && !/号码|^(?:姓名|性别|民族|出生)/.test(next)
  return continues ? firstPart + next : firstPart
}

function atLabel(texts: readonly string[]) {
  return firstFound(texts, (text, line) => {
    if (text.length > LONGEST_LINE || !ADDRESS_LABEL.test(text)) return ''
    const rest = captured(text, ADDRESS_LABEL)
    const [next = '', afterNext] = texts.slice(line + 1)
    if (rest.length >= 4 && ADDRESS_CHARACTER.test(rest)) return withContinuation(rest, next)
    return isAddressLine(next) ? withContinuation(next, afterNext) : ''
  })
}

/** The 号 of 公民身份号码 does not make that line an address. */
const looksLikeAddress = (text: string) => text.length >= 6 && ADDRESS_CHARACTER.test(text) && !text.includes('号码')

export function findAddress(texts: readonly string[]): string {
  const unlabelled = (text: string, line: number) =>
    looksLikeAddress(text) ? withContinuation(text, texts[line + 1]) : ''
  return fixProvince(atLabel(texts) || firstFound(texts, unlabelled))
}
