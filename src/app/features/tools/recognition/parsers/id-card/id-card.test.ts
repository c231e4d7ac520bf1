import { expect, it } from 'vitest'
import { sheet } from '../sheet.fixture'
import { parseIdCard } from './id-card'

const NUMBER = '11010519491231002X'

it('reads a whole card', () => {
  const card = sheet(
    '姓名 李小禾',
    '性别 女|民族 汉',
    '出生 1949 年 12 月 31 日',
    '住址 湖南省长沙市岳麓区',
    '某某路1号',
    '公民身份号码|11010519491231002x',
  )
  expect(parseIdCard(card)).toEqual({
    name: '李小禾',
    sex: '女',
    ethnicity: '汉族',
    birth: '1949-12-31',
    address: '湖南省长沙市岳麓区某某路1号',
    id_no: NUMBER,
    _meta: { id_no_valid: true, low_confidence: [], from_id_no: [] },
  })
})

it.each<[string, string[], object]>([
  [
    'the number over the print',
    ['出生1948年12月31日', NUMBER],
    { birth: '1949-12-31', sex: '女', _meta: { from_id_no: ['birth', 'sex'], low_confidence: ['birth'] } },
  ],
  ['a wrong check character', ['11010519491231003X'], { sex: '男', _meta: { id_no_valid: false } }],
  ['nothing out of a 15-digit number', ['110105491231002'], { id_no: '110105491231002', birth: '', sex: '' }],
  ['a name after its label', ['姓 名', '李小禾'], { name: '李小禾' }],
  ['a name before its label', ['李小禾', '姓名', '性别女'], { name: '李小禾' }],
  ['a name after half its label', ['名某某', '性别男'], { name: '某某' }],
  ['no name below the other fields', ['性别男', '某某'], { name: '' }],
  ['an ethnic group on its own line', ['民族', '土家', '出生'], { ethnicity: '土家族' }],
  ['an ethnic group beside the sex', ['男 蒙古族'], { ethnicity: '蒙古族' }],
  [
    'an address below a misread label',
    ['往此', '胡南省长沙市', '某某路1号', '第三行'],
    { address: '湖南省长沙市某某路1号' },
  ],
  ['an address after stray characters', ['仕止湖南省长沙市', '公民身份号码'], { address: '湖南省长沙市' }],
  ['no address from the number line', [`公民身份号码${NUMBER}`], { address: '' }],
  [
    'faint lines, and marks them',
    ['姓名@0.9', 'xq@0.1', '李小禾@0.1'],
    { name: '李小禾', _meta: { low_confidence: ['name'] } },
  ],
])('reads %s', (_, rows, expected) => {
  expect(parseIdCard(sheet(...rows))).toMatchObject(expected)
})
