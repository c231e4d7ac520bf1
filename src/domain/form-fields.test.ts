import { expect, test } from 'vitest'
import { asText, getControlType, missingAnswer, type ControlType } from './form-fields'

test.each<[type: ControlType, stored: string, shown: string, sent: string]>([
  ['checkbox', '["甲","乙"]', '甲，乙', '["甲","乙"]'],
  ['checkbox', '甲,乙', '甲，乙', '["甲","乙"]'],
  ['checkbox', '', '', '[]'],
  ['date-range', '["2026-03-02",""]', '2026-03-02 ~ ', '["2026-03-02",""]'],
  ['date-range', '2026-03-02~2026-03-01', '2026-03-02 ~ 2026-03-01', '["2026-03-02","2026-03-01"]'],
  ['date-range', 'soon', '', '["",""]'],
  ['date-range', '[{"toString":1}]', '', '["",""]'],
  ['multi-pic', '{', '', '[]'],
  ['single-text', '["a"]', '["a"]', '["a"]'],
])('a %s stored as %s is read back and sent again', (type, stored, shown, sent) => {
  const { restore, show, encode } = getControlType(type)
  expect([show(restore(stored)), asText(encode(restore(stored)))]).toEqual([shown, sent])
})

test.each<[type: ControlType, stored: string, isMissing: boolean]>([
  ['decimal', '0.00', true],
  ['textarea', '  ', true],
  ['select', '0', false],
  ['checkbox', '[]', true],
  ['date-range', '["",""]', true],
  ['date-range', '["","2026-03-02"]', false],
  ['file', '[]', true],
  ['text-block', '', false],
])('a required %s that holds %j is missing: %s', (control_type, stored, isMissing) => {
  const answer = getControlType(control_type).restore(stored)
  expect(missingAnswer({ field_title: '此项', control_type, is_required: '1' }, answer)).toBe(
    isMissing ? '此项不能为空' : undefined,
  )
})
