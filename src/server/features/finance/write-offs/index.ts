export { writeOffDraft } from './drafts'
export { chosenItems } from './items'
