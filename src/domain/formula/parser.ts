/** Reads a whole text into a tree before any of it runs. Unknown names fail here, even in a branch that never runs. */
import type { Lexeme } from './tokenizer'
import { BODY_FUNCTIONS, fail, FORMULA_FUNCTIONS, type NumberFunction, type Value } from './values'

/** From the loosest to the tightest. */
const PRECEDENCE = [
  ['||'],
  ['&&'],
  ['==', '!=', '===', '!=='],
  ['<', '<=', '>', '>='],
  ['+', '-'],
  ['*', '/', '%'],
] as const
const COMBINING = { '+=': '+', '-=': '-', '*=': '*', '/=': '/' } as const
const KEYWORDS = ['var', 'let', 'const', 'if', 'else', 'return', 'true', 'false']
/** Far beyond what anyone writes, and far short of overflowing the stack. */
const MAX_NESTING = 200

export type Operator = (typeof PRECEDENCE)[number][number]

export type Expression =
  | { kind: 'literal'; value: Value }
  | { kind: 'local'; name: string }
  | { kind: 'call'; apply: NumberFunction; args: Expression[] }
  | { kind: 'unary'; operator: '-' | '+' | '!'; operand: Expression }
  /** Operators of one precedence. It is a list, so that a long sum is not a deep tree. */
  | { kind: 'chain'; first: Expression; rest: [Operator, Expression][] }
  | { kind: 'conditional'; condition: Expression; ifTrue: Expression; ifFalse: Expression }

export type Statement =
  | { kind: 'assign'; name: string; value?: Expression }
  | { kind: 'if'; condition: Expression; ifTrue: Statement; ifFalse?: Statement }
  | { kind: 'block'; statements: Statement[] }
  | { kind: 'return'; value?: Expression }
  | { kind: 'evaluate'; value: Expression }

class ExpressionParser {
  protected position = 0
  protected readonly locals = new Set<string>()
  private nesting = 0

  constructor(
    protected readonly lexemes: readonly Lexeme[],
    protected readonly functions: ReadonlyMap<string, NumberFunction>,
  ) {}

  get next(): Lexeme | undefined {
    return this.lexemes[this.position]
  }

  protected peek<Text extends string>(texts: readonly Text[], ahead = 0): Text | undefined {
    const lexeme = this.lexemes[this.position + ahead]
    return lexeme && lexeme.kind !== 'literal' ? texts.find((text) => text === lexeme.text) : undefined
  }

  protected accept<Text extends string>(...texts: readonly Text[]): Text | undefined {
    const found = this.peek(texts)
    if (found) this.position++
    return found
  }

  protected expect(text: string) {
    if (!this.accept(text)) fail(`expected ${text}`)
  }

  protected word(): string {
    const lexeme = this.lexemes[this.position++]
    return lexeme?.kind === 'word' ? lexeme.text : fail('expected a value or a name')
  }

  protected declared(name: string): string {
    return this.locals.has(name) ? name : fail(`unknown name ${name}`)
  }

  protected nested<Node>(parse: () => Node): Node {
    if (++this.nesting > MAX_NESTING) fail('nested too deeply')
    const node = parse()
    this.nesting--
    return node
  }

  protected commaList<Node>(parse: () => Node): Node[] {
    const nodes = [parse()]
    while (this.accept(',')) nodes.push(parse())
    return nodes
  }

  protected expressionUpTo(closer: string): Expression {
    const expression = this.expression()
    this.expect(closer)
    return expression
  }

  expression(): Expression {
    return this.nested(() => {
      const condition = this.chain(0)
      if (!this.accept('?')) return condition
      return { kind: 'conditional', condition, ifTrue: this.expressionUpTo(':'), ifFalse: this.expression() }
    })
  }

  private chain(level: number): Expression {
    const operators: readonly Operator[] | undefined = PRECEDENCE[level]
    if (!operators) return this.unary()
    const first = this.chain(level + 1)
    const rest: [Operator, Expression][] = []
    for (let operator; (operator = this.accept(...operators));) rest.push([operator, this.chain(level + 1)])
    return rest.length > 0 ? { kind: 'chain', first, rest } : first
  }

  private unary(): Expression {
    const operator = this.accept('-', '+', '!')
    return operator ? { kind: 'unary', operator, operand: this.nested(() => this.unary()) } : this.operand()
  }

  protected operand(): Expression {
    const { next } = this
    if (next?.kind === 'literal') {
      this.position++
      return { kind: 'literal', value: next.value }
    }
    if (this.accept('(')) return this.expressionUpTo(')')
    const name = this.word()
    const apply = this.functions.get(name)
    if (!apply) return { kind: 'local', name: this.declared(name) }
    this.expect('(')
    const args = this.peek([')']) ? [] : this.commaList(() => this.expression())
    this.expect(')')
    return { kind: 'call', apply, args }
  }
}

class BodyParser extends ExpressionParser {
  protected override operand(): Expression {
    const truth = this.accept('true', 'false')
    return truth ? { kind: 'literal', value: truth === 'true' } : super.operand()
  }

  statementsUntil(isDone: () => unknown): Statement {
    const statements: Statement[] = []
    while (!isDone()) statements.push(this.statement())
    return { kind: 'block', statements }
  }

  /** An expression takes all that it can, so a line that begins with an operator has continued it by now. */
  private get isAtEnd(): boolean {
    return !this.next || this.next.startsLine || this.peek([';', '}']) !== undefined
  }

  private statement(): Statement {
    return this.nested(() => {
      if (this.accept(';')) return { kind: 'block', statements: [] }
      if (this.accept('{')) return this.statementsUntil(() => this.accept('}'))
      if (this.accept('if')) return this.branches()
      const statement = this.simpleStatement()
      if (!this.isAtEnd) fail('expected the end of a statement')
      this.accept(';')
      return statement
    })
  }

  private branches(): Statement {
    this.expect('(')
    const condition = this.expressionUpTo(')')
    return { kind: 'if', condition, ifTrue: this.statement(), ifFalse: this.accept('else') && this.statement() }
  }

  private simpleStatement(): Statement {
    if (this.accept('return')) return { kind: 'return', value: this.isAtEnd ? undefined : this.expression() }
    if (this.accept('var', 'let', 'const'))
      return { kind: 'block', statements: this.commaList(() => this.declaration()) }
    const sign = this.peek(['=', '+=', '-=', '*=', '/='], 1)
    if (!sign) return { kind: 'evaluate', value: this.expression() }
    const name = this.declared(this.word())
    this.expect(sign)
    const value = this.expression()
    if (sign === '=') return { kind: 'assign', name, value }
    return {
      kind: 'assign',
      name,
      value: { kind: 'chain', first: { kind: 'local', name }, rest: [[COMBINING[sign], value]] },
    }
  }

  private declaration(): Statement {
    const name = this.word()
    if (KEYWORDS.includes(name) || this.functions.has(name)) fail(`${name} cannot name a local`)
    const value = this.accept('=') && this.expression()
    this.locals.add(name)
    return { kind: 'assign', name, value }
  }
}

export function parseFormula(lexemes: readonly Lexeme[]): Expression {
  if (lexemes.some((lexeme) => lexeme.kind === 'literal' && typeof lexeme.value === 'string')) fail('text in a formula')
  const parser = new ExpressionParser(lexemes, FORMULA_FUNCTIONS)
  const expression = parser.expression()
  return parser.next ? fail('expected an operator') : expression
}

export function parseBody(lexemes: readonly Lexeme[]): Statement {
  const parser = new BodyParser(lexemes, BODY_FUNCTIONS)
  return parser.statementsUntil(() => !parser.next)
}
