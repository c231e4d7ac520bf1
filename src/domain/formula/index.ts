/**
 * The language of a product template's computed columns. A formula is one expression, and a function body a few
 * statements. It only looks like script: it has no loops, definitions or properties, so a run takes no longer than its
 * text is long, and can do nothing but give a value or throw a `FormulaFailure`.
 */
import { parseBody, parseFormula, type Expression, type Operator, type Statement } from './parser'
import { tokenize, type References } from './tokenizer'
import { asNumber, BINARY_OPERATIONS, fail, UNARY_OPERATIONS, type Value } from './values'

export type { References } from './tokenizer'
export { asNumber, asText, FormulaFailure, RELIABLE_DIGITS, withoutNoise, type Value } from './values'

type Locals = Map<string, Value | undefined>

function combine(left: Value, operator: Operator, right: () => Value): Value {
  if (operator === '&&') return left && right()
  if (operator === '||') return left || right()
  return BINARY_OPERATIONS[operator](left, right())
}

function evaluate(expression: Expression, locals: Locals): Value {
  const valueOf = (part: Expression) => evaluate(part, locals)
  switch (expression.kind) {
    case 'literal':
      return expression.value
    case 'local':
      return locals.get(expression.name) ?? fail(`${expression.name} has no value`)
    case 'call':
      return expression.apply(expression.args.map(valueOf).map(asNumber))
    case 'unary':
      return UNARY_OPERATIONS[expression.operator](valueOf(expression.operand))
    case 'chain':
      return expression.rest.reduce(
        (left, [operator, right]) => combine(left, operator, () => valueOf(right)),
        valueOf(expression.first),
      )
    case 'conditional':
      return valueOf(valueOf(expression.condition) ? expression.ifTrue : expression.ifFalse)
  }
}

/** Gives a result once a `return` has been reached. */
function execute(statement: Statement, locals: Locals): { value?: Value } | undefined {
  switch (statement.kind) {
    case 'return':
      return { value: statement.value && evaluate(statement.value, locals) }
    case 'if': {
      const branch = evaluate(statement.condition, locals) ? statement.ifTrue : statement.ifFalse
      return branch && execute(branch, locals)
    }
    case 'block':
      for (const inner of statement.statements) {
        const result = execute(inner, locals)
        if (result) return result
      }
      return undefined
    case 'assign':
      locals.set(statement.name, statement.value && evaluate(statement.value, locals))
      return undefined
    case 'evaluate':
      evaluate(statement.value, locals)
      return undefined
  }
}

export function evaluateFormula(text: string): Value {
  return evaluate(parseFormula(tokenize(text)), new Map())
}

/** The value of the first `return` reached, if any. */
export function runBody(text: string, references?: References): Value | undefined {
  return execute(parseBody(tokenize(text, references)), new Map())?.value
}
