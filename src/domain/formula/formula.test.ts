import { describe, expect, it } from 'vitest'
import { evaluateFormula, FormulaFailure, runBody } from '.'

describe('a formula', () => {
  it.each([
    ['2+3*4-10%4', 12],
    ['5--3', 8],
    ['2*-5', -10],
    ['007+.5+1.+1e2', 108.5],
    ['8/4/2', 1],
    ['-7%4', -3],
    ['0.1+0.2', 0.30000000000000004],
    ['1/0', Infinity],
    ['sqrt(-4)', NaN],
    ['max()', -Infinity],
    ['min(3,abs(-2),5)', 2],
    ['round()', NaN],
    ['round(2.5,9)+round(-2.5)', 1],
    ['trunc(-2.7)+floor(-2.7)', -5],
    ['ceil(1.1*100)', 110],
    ['floor(4.35*100)', 435],
    ['0?1:0?2:3', 3],
  ])('%s is %s', (text, value) => expect(evaluateFormula(text)).toBe(value))

  it.each(['', '1 2', '1.2.3', '2**3', '1//2', '(1', ')(', '4(7)', 'SUM(1)', 'Round(1)', 'round', '"1"', 'true', '1;'])(
    '%j fails',
    (text) => expect(() => evaluateFormula(text)).toThrow(FormulaFailure),
  )
})

describe('a function body', () => {
  it.each([
    ['return "1" + 2 + true', '12true'],
    ['return "3" * " 2 " + "" * 1', 6],
    ['return "0x10" * 1', NaN],
    ['return SUM(1, "2", "abc")', 3],
    ['return "10" < "9"', true],
    ['return "10" < 9', false],
    ['return 1 == "1.0" && true == "1" && "1" != "1.0" && 1 !== "1"', true],
    ['var none; return 0 && none || "" || (1 ? "a" : none)', 'a'],
    [String.raw`return '\'\u4e2d\n' + "\""`, '\'中\n"'],
    ['let 面积 = 2, b\nb = 3\n面积 *= b + 1\nreturn 面积', 8],
    ['var a = 1\n  + 2\n(a)\nreturn a', 3],
    ['if (0) return 1\nelse if (1) { const a = 2 } else return 3; return a', 2],
    ['if (1) if (0) return 1; else return 2', 2],
    ['var __proto__ = 1, trunc = 2; return __proto__ + trunc', 3],
    ['return\n1', undefined],
    ['1;;', undefined],
  ])('%j gives %j', (text, value) => expect(runBody(text)).toBe(value))

  it.each([
    'while (1) {}',
    'function f() {}',
    'return Math.round(1)',
    'return trunc(1)',
    'return constructor',
    'a = 1',
    'var round = 1',
    'var if = 1',
    'var a; return a + 1',
    'var a = 1 return a',
    'return 1 // note',
    'return "a\nb"',
    String.raw`return "\x41"`,
    'return [长]',
    'if (1) { return 1',
    'return 1\n}',
  ])('%j fails', (text) => expect(() => runBody(text)).toThrow(FormulaFailure))

  it('fails, and no more, on text that would exhaust stack or memory', () => {
    const hostile = ['(', '{', '-', 'if(1)', '1?1:', 'abs('].map((opener) => `${opener.repeat(3000)}1`)
    for (const text of [...hostile, `var s = "ab";${'s += s;'.repeat(60)}`])
      expect(() => runBody(text)).toThrow(FormulaFailure)
    expect(runBody(`return 0${'+1'.repeat(20_000)}`)).toBe(20_000)
  })
})
