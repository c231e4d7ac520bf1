/** The photo side of a resident identity card. Where print and number disagree, the number wins. */
import { findDate } from '../dates'
import { positionedLines, SURE_CONFIDENCE, USABLE_CONFIDENCE, type Line, type OcrResult } from '../lines'
import { captured, firstFound, withoutWhitespace } from '../text'
import { findAddress } from './address'
import { findEthnicity } from './ethnicity'
import { findHolderName } from './holder-name'
import { factsOfIdNumber, findIdNumber, isValidIdNumber } from './id-number'

const CARD_FIELDS = ['name', 'id_no', 'birth', 'address', 'sex', 'ethnicity'] as const
const FIELDS_IN_NUMBER = ['birth', 'sex'] as const

type CardField = (typeof CARD_FIELDS)[number]

export type IdCard = Record<CardField, string> & {
  _meta: { id_no_valid: boolean; low_confidence: CardField[]; from_id_no: CardField[] }
}

/** The card's patterned ground lowers confidences, so a faint line is kept when it looks like content. */
const CONTENT = /[\u4e00-\u9fff]|\d{15}|\d{4}[-/.年]\d{1,2}[-/.月]\d{1,2}/
const BIRTH_DATE = /(\d{4})[年.\s]*(\d{1,2})[月.\s]*(\d{1,2})/
const LABELLED_BIRTH_DATE = new RegExp(`出\\s*生[\\s:：]*${BIRTH_DATE.source}`)

function printedBirth(texts: readonly string[]) {
  const belowLabel = (text: string, line: number) =>
    /^出\s*生/.test(text) && !/\d{4}/.test(text) ? findDate(texts[line + 1] ?? '', BIRTH_DATE) : ''
  return findDate(texts.join('\n'), LABELLED_BIRTH_DATE) || firstFound(texts, belowLabel)
}

function isReadFaintly(value: string, lines: readonly Line[]) {
  const sources = lines.filter((line) => {
    const text = withoutWhitespace(line.text)
    return text.includes(value) || value.includes(text)
  })
  const best = Math.max(0, ...sources.map((line) => line.confidence))
  return best > 0 && best < SURE_CONFIDENCE
}

export function parseIdCard(result: OcrResult): IdCard {
  const lines = positionedLines(result, 0).filter(
    ({ text, confidence }) => text && (confidence >= USABLE_CONFIDENCE || CONTENT.test(withoutWhitespace(text))),
  )
  const texts = lines.map((line) => line.text)
  const compact = texts.map(withoutWhitespace)

  const id = findIdNumber(compact)
  const inNumber = factsOfIdNumber(id)
  const printed = { birth: printedBirth(texts), sex: captured(texts.join('\n'), /性\s*别[\s:：]*([男女])/) }
  const fields = {
    name: findHolderName(texts),
    sex: inNumber.sex || printed.sex,
    ethnicity: findEthnicity(texts),
    id_no: id,
    birth: inNumber.birth || printed.birth,
    address: findAddress(compact),
  }

  const fromNumber = FIELDS_IN_NUMBER.filter((field) => fields[field] !== printed[field])
  const contradicted = fromNumber.filter((field) => printed[field])
  const faint = CARD_FIELDS.filter((field) => fields[field] && isReadFaintly(fields[field], lines))
  return {
    ...fields,
    _meta: {
      id_no_valid: isValidIdNumber(id),
      low_confidence: [...new Set([...contradicted, ...faint])],
      from_id_no: fromNumber,
    },
  }
}
