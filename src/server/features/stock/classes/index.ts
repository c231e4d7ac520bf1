/** The class trees share their actions with the subjects, which hand over to these by `category_type`. */
export { deleteClass, removeClassesOfTemplate } from './remove'
export { postedTree } from './outline'
export { reshapeClasses } from './reshape'
export { classTreeOf, templateFinders } from './trees'
