/** The parts of the flow settings with which another feature edits rules of its own. */
export type { AuditRule } from './answers'
export { withPickedGroups, withPickedMembers } from './approvers'
export { editedRule } from './flows/edited-rule'
export { default as ItemCard } from './flows/ItemCard.vue'
export { default as ModeRows } from './flows/ModeRows.vue'
export { default as OrderedNames } from './flows/OrderedNames.vue'
export { isByGroup, MODES, ruleOf } from './flows/rule'
