import { expect, test } from 'vitest'
import { filterTree, pathText, pathTo, targetProblem, treeRows, type ClassNode } from './class-tree'

let lastId = 0
const node = (category_name: string, ...child_data: ClassNode[]): ClassNode => ({
  category_id: ++lastId,
  category_name,
  child_data,
})
const tree = [node('服装', node('上衣', node('T恤'), node('衬衣')), node('裤子')), node('食品')]
const all = treeRows(tree).map((row) => row.node)
const names = (nodes: readonly ClassNode[]) => nodes.map((each) => each.category_name).join(' ')

test.each([
  ['move', '裤子', '服装 上衣 食品'],
  ['move', '上衣', '服装 食品'],
  ['move', '服装', ''],
  ['merge', '裤子', '服装 上衣 T恤 衬衣 食品'],
  ['merge', '上衣', '服装 裤子 食品'],
  ['merge', '服装', '食品'],
] as const)('to %s %s, the targets are: %s', (how, name, targets) => {
  const source = all.find((each) => each.category_name === name) ?? expect.unreachable()
  expect(names(all.filter(({ category_id }) => !targetProblem(how, source, pathTo(tree, category_id))))).toBe(targets)
})

test.each([
  ['衣', '服装 上衣 衬衣'],
  ['上衣', '服装 上衣'],
  ['t', ''],
])('a search for %s keeps the branches that lead to it', (text, kept) => {
  expect(names(treeRows(filterTree(tree, text)).map((row) => row.node))).toBe(kept)
  expect(pathText(pathTo(tree, all[2]?.category_id))).toBe('服装/上衣/T恤')
})
