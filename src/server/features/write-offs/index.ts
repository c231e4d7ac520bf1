export { writeOffDraft } from './drafts'
