import { captured, firstFound, withoutWhitespace } from '../text'
import { isAddressLine, isPersonName } from './card-lines'

function atLabel(texts: readonly string[]) {
  return firstFound(texts, (text, line) => {
    if (!/^姓\s*名[:：]?$/.test(text)) return captured(text, /^姓\s*名[\s:：]*([\u4e00-\u9fa5·]{2,10})$/)
    return [texts[line + 1] ?? '', texts[line - 1] ?? ''].map(withoutWhitespace).find(isPersonName)
  })
}

/** The name that follows half of the label 姓名, or empty text. */
function afterHalfLabel(text: string) {
  const rest = captured(text, /^[名姓](.{1,5})$/)
  return isPersonName(rest) ? rest : ''
}

/** The name is the card's first field, so it stands above the other labels. */
function aboveOtherFields(texts: readonly string[]) {
  const end = texts.findIndex((text) => /性别|出生|住址/.test(text))
  const candidates = texts.slice(0, end < 0 ? undefined : end).filter((text) => !isAddressLine(text))
  return firstFound(candidates, (text) => (text.length <= 5 && isPersonName(text) ? text : afterHalfLabel(text)))
}

export function findHolderName(texts: readonly string[]): string {
  const name = atLabel(texts) || aboveOtherFields(texts.map(withoutWhitespace))
  return afterHalfLabel(name) || name
}
