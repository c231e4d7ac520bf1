/** The parties from the order of the lines alone: each search fills what the one before it left open. */
import {
  isNameLabel,
  isTaxLabel,
  isTaxNumber,
  listTaxNumbers,
  listTitles,
  NO_PARTY,
  taxNumberIn,
  titleAt,
  type Party,
} from './party-lines'

const LINES_AHEAD = 2
const LONGEST_MARK = 6
const BUYER_MARK = /买方|^[买购]$/
const SELLER_MARK = /售方|^[卖销]$/

/** Each title takes the nearest free tax number at or below it. */
function inLineOrder(texts: readonly string[]): Party[] {
  let free = listTaxNumbers(texts)
  return listTitles(texts, LINES_AHEAD).map((title) => {
    const tax = free.find(({ line }) => line >= title.line)
    free = free.filter((other) => other !== tax)
    return { title: title.text, tax: tax?.text ?? '' }
  })
}

function sections(texts: readonly string[]) {
  const lineOf = (mark: RegExp) =>
    Math.max(
      0,
      texts.findIndex((text) => text.length <= LONGEST_MARK && mark.test(text)),
    )
  const buyer = lineOf(BUYER_MARK)
  const seller = lineOf(SELLER_MARK)
  return { buyer: texts.slice(buyer, seller > buyer ? seller : undefined), seller: texts.slice(seller) }
}

function partyOfSection(section: readonly string[]): Party {
  const nameLine = section.findIndex(isNameLabel)
  const taxLine = section.findIndex(isTaxLabel)
  const [label = '', next = ''] = taxLine < 0 ? [] : section.slice(taxLine)
  return {
    title: nameLine < 0 ? '' : titleAt(section, nameLine, LINES_AHEAD),
    tax: taxNumberIn(label) || (isTaxNumber(next) ? next : ''),
  }
}

function completedFromSection(party: Party, section: readonly string[]): Party {
  const found = partyOfSection(section)
  return !party.title && found.title ? found : { ...party, tax: party.tax || found.tax }
}

/** Buyer first. The texts are without whitespace. */
export function partiesByText(texts: readonly string[]): Party[] {
  const [buyer = NO_PARTY, seller = NO_PARTY] = inLineOrder(texts)
  const section = sections(texts)
  const taxes = listTaxNumbers(texts)
  return [completedFromSection(buyer, section.buyer), completedFromSection(seller, section.seller)].map((party) =>
    party.title && !party.tax ? { ...party, tax: taxes.shift()?.text ?? '' } : party,
  )
}
