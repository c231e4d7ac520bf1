/** How many shortcuts the home tab may have, checked by the editor and again by the back end. */
const MAX_SHORTCUTS = 19

export function shortcutCountProblem(count: number): string | undefined {
  if (count > MAX_SHORTCUTS) return `常用功能最多选择${MAX_SHORTCUTS}个`
  return count === 0 ? '请至少保留1个常用功能' : undefined
}
