import { CLASS_KINDS, levelName } from '@/domain/class-tree'
import { categoryActions, type PostedClass } from '@/protocol/master-data/categories'
import { refuse } from '@/server/db/refusal'
import { requireRight } from '@/server/engines/access'
import { classRecords } from '@/server/engines/catalogue'
import { writeLog } from '@/server/engines/log'
import { action } from '@/server/http/action'
import { editableTree, type Tree } from './trees'

/** A whole tree is read, drawn and saved at once. */
const MAX_CLASSES = 2000

/** Once everything is written, so that two classes can swap their names. */
function checkTree(tree: Tree) {
  const records = tree.records()
  if (records.length > MAX_CLASSES) refuse(`分类不能超过${MAX_CLASSES}个`)
  const taken = new Set<string>()
  for (const { parentId, name } of records) {
    const place = `${parentId}/${name}`
    if (taken.has(place)) refuse(`同级分类中“${name}”重复`)
    taken.add(place)
  }
}

/** Classes that are not posted stay as they are: someone else may have added them meanwhile. */
export const saveMultiCategory = action(categoryActions.SaveMultiCategory, {
  right: ({ category_type }) => [CLASS_KINDS[category_type].module, 'edit'],
  run(caller, { category_list, ...treeName }) {
    const tree = editableTree(caller.book, treeName)
    const { book, kind, templateId } = tree
    const { module } = CLASS_KINDS[kind]
    const stored = new Map(tree.records().map((record) => [record.id, record]))

    function write({ category_id: id, category_name: name, sort_id: sort }: PostedClass, parentId: number | null) {
      if (id === null) {
        requireRight(caller, module, 'add')
        return classRecords.insert(book, { kind, templateId, parentId, name, sort })
      }
      const record = stored.get(id)
      if (record?.parentId !== parentId) refuse(`分类“${name}”已被删除或移动，请重新进入`)
      return record.name === name && record.sort === sort ? record : classRecords.update(book, record, { name, sort })
    }

    function save(nodes: PostedClass[], parentId: number | null, level: number) {
      for (const node of nodes) {
        const { category_id: id, category_name: name, is_delete } = node
        // The editor deletes a saved class at once, so the mark only ever says that one is gone.
        if (is_delete && id !== null && stored.has(id)) refuse(`分类“${name}”须单独删除`)
        if (is_delete) continue
        if (name === '') refuse(`${levelName(level)}分类名称不能为空`)
        save(node.child_data ?? [], write(node, parentId).id, level + 1)
      }
    }

    save(category_list, null, 1)
    checkTree(tree)
    writeLog(caller, { operation: '修改', detail: tree.title })
  },
})
