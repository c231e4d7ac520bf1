/** How every page of this feature ends a successful save. */
export const SAVED = { success: '保存成功', leave: { after: 2000 } }
