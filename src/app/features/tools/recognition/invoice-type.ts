/** Which of the book's invoice types a recognised invoice is: five tests, from the surest to a guess. */
import { isBlankOrZero } from '@/domain/values'
import { highest } from './parsers/ranking'
import { containsAny, firstFound, withoutWhitespace } from './parsers/text'

interface Clues {
  /** The invoice's kind as printed. */
  name: string
  /** Everything that was read on the invoice. */
  text: string
}

/** Picks one of the types' names, or none. */
type Stage = (typeNames: string[], clues: Clues) => string | undefined

const LEAST_VARIANT_LENGTH = 3
const LEAST_SIMILARITY = 0.6
const KIND_KEYWORDS = ['专用', '普通', '电子', '纸质', '数电']
const VAT_WORDS = ['增值税', '电子', '数电']

/** The share of the poorer text's distinct characters that the other has too. */
function calcNameSimilarity(a: string, b: string) {
  const ofA = new Set(a)
  const ofB = new Set(b)
  const shared = [...ofA].filter((character) => ofB.has(character)).length
  return shared && shared / Math.min(ofA.size, ofB.size)
}

const byContainment: Stage = (typeNames, { name }) =>
  name && typeNames.find((type) => type.includes(name) || name.includes(type))

const byLongestNameInText: Stage = (typeNames, { text }) => {
  const found = typeNames
    .flatMap((type) =>
      [type, type.replaceAll('增值税', ''), type.replaceAll('电子', '')].map((variant) => ({ type, variant })),
    )
    .filter(({ variant }) => variant.length >= LEAST_VARIANT_LENGTH && text.includes(variant))
  return highest(found, ({ variant }) => variant.length)?.type
}

const bySimilarity: Stage = (typeNames, { name }) => {
  const similarity = (type: string) => calcNameSimilarity(name, type)
  return highest(
    typeNames.filter((type) => similarity(type) >= LEAST_SIMILARITY),
    similarity,
  )
}

const byKeyword: Stage = (typeNames, { name, text }) => {
  const printed = KIND_KEYWORDS.filter((keyword) => name.includes(keyword) || text.includes(keyword))
  return firstFound(printed, (keyword) => typeNames.find((type) => type.includes(keyword)))
}

const asAnyVatInvoice: Stage = (typeNames, { name, text }) => {
  if (!name.includes('增值') && !text.includes('增值')) return undefined
  const vatTypes = typeNames.filter((type) => containsAny(type, VAT_WORDS))
  const ordinary = vatTypes.filter((type) => type.includes('普通'))
  return highest(ordinary, (type) => type.length) ?? vatTypes.find((type) => type.includes('发票'))
}

const STAGES = [byContainment, byLongestNameInText, bySimilarity, byKeyword, asAnyVatInvoice]

const asClue = (text: string) => (isBlankOrZero(text) ? '' : withoutWhitespace(text))

export function matchInvoiceType<Type extends { category_name: string }>(
  types: readonly Type[],
  invoiceName: string,
  fullText: string,
): Type | undefined {
  const nameOf = (type: Type) => withoutWhitespace(type.category_name)
  const typeNames = types.map(nameOf).filter(Boolean)
  const clues = { name: asClue(invoiceName), text: asClue(fullText) }
  const matched = firstFound(STAGES, (stage) => stage(typeNames, clues))
  return matched ? types.find((type) => nameOf(type) === matched) : undefined
}
