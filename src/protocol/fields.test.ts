import { expect, test } from 'vitest'
import { z } from 'zod'
import { date, idList, json, money, moneyList, month, requiredText, richText, text } from './fields'

const ones = (count: number) => Array<number>(count).fill(1)
const anyJson = json(z.unknown())

test.each<[string, z.ZodType, string, string]>([
  ['an amount of endless digits', money(), `0.${'1'.repeat(100)}`, '金额不正确'],
  ['too many ids', idList(), ones(5001).join(), '编号不能超过5000项'],
  ['too many amounts', moneyList(), ones(5001).join(), '金额不能超过5000项'],
  ['a long list deep in JSON', anyJson, JSON.stringify([{ codes: ones(5001) }]), '数据内容过多'],
  ['many short lists', anyJson, JSON.stringify(ones(300).map(() => ones(300))), '数据内容过多'],
  ['endless nesting', anyJson, '['.repeat(60_000) + ']'.repeat(60_000), '数据内容过多'],
  ['an invisible name', requiredText('名称'), '\u200B \u3164\u2800', '名称不能为空'],
  ['a mistyped century', date(), '0226-03-01', '日期须在1900年至2199年之间'],
  ['a month in the far future', month(), '2200-01', '月份须在1900年至2199年之间'],
])('refuses %s', (_, schema, wire, message) => {
  expect(schema.safeParse(wire).error?.issues[0]?.message).toBe(message)
})

test.each([
  ['\u200B 青\0禾\u202E商贸\uFEFF', '青禾商贸'],
  ['\u200B', ''],
  ['第一行\n第二行', '第一行\n第二行'],
  ['\u2F64\u2F3E\u00A0\u2ED3\u2F9C\u2009城', '用户 长足 城'],
  ['甲\n\u3000\u3000乙\u2003丙', '甲\n\u3000\u3000乙\u2003丙'],
  ['👩‍💻 ❤️ 葛\u{E0100}', '👩‍💻 ❤️ 葛\u{E0100}'],
])('text keeps of %j what can be seen', (wire, kept) => {
  expect(text().parse(wire)).toBe(kept)
})

test('HTML keeps blanks of every width', () => {
  const indented = '<p>\u2002\u2002第一条\u00A0甲方</p>'
  expect(richText().parse(indented)).toBe(indented)
})
