import { asText, boundedText, fail, type Value } from './values'

export type Lexeme = { startsLine: boolean } & (
  { kind: 'literal'; value: Value } | { kind: 'word' | 'symbol'; text: string }
)

/** The value that the text names at this position, such as a column's by its bracketed title, and the name's length. */
export type References = (source: string, position: number) => { value: Value; length: number } | undefined

const BLANKS = /\s+/y
const NUMBER = /(\d+(\.\d*)?|\.\d+)(e[+-]?\d+)?/iy
const WORD = /[\p{L}_$][\p{L}\d_$]*/uy
const SYMBOL = /[=!]==|[=!<>+\-*/]=|&&|\|\||[-+*/%<>!?:=(){},;]/y
const ESCAPE = /\\(["'\\/bfnrt]|u[\da-fA-F]{4})/y
const LINE_BREAK = /[\n\r]/

/** A reference becomes one value, which is never read as code, whatever it holds. */
export function tokenize(source: string, references?: References): Lexeme[] {
  let position = 0

  function take(pattern: RegExp): string | undefined {
    pattern.lastIndex = position
    const text = pattern.exec(source)?.[0]
    position += text?.length ?? 0
    return text
  }

  function takeReference(): Value | undefined {
    const reference = references?.(source, position)
    position += reference?.length ?? 0
    return reference?.value
  }

  function takeCharacter(): string {
    const escape = take(ESCAPE)
    if (escape) return escape === "\\'" ? "'" : JSON.parse(`"${escape}"`)
    const character = source[position++]
    return character === undefined || character === '\\' || LINE_BREAK.test(character) ? fail('broken text') : character
  }

  function takeText(): string | undefined {
    const quote = source[position]
    if (quote !== '"' && quote !== "'") return undefined
    let text = ''
    position++
    while (source[position] !== quote) text = boundedText(text + asText(takeReference() ?? takeCharacter()))
    position++
    return text
  }

  function takeLexeme(startsLine: boolean): Lexeme {
    const value = takeReference() ?? takeText()
    if (value !== undefined) return { kind: 'literal', value, startsLine }
    const digits = take(NUMBER)
    if (digits) return { kind: 'literal', value: Number(digits), startsLine }
    const word = take(WORD)
    if (word) return { kind: 'word', text: word, startsLine }
    return { kind: 'symbol', text: take(SYMBOL) ?? fail(`unexpected ${source[position]}`), startsLine }
  }

  const lexemes: Lexeme[] = []
  for (let blanks = take(BLANKS); position < source.length; blanks = take(BLANKS))
    lexemes.push(takeLexeme(LINE_BREAK.test(blanks ?? '')))
  return lexemes
}
