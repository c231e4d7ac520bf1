/** The goods on a document's form. A form says what its lines are, and gives the block their card and their editor. */
export { default as GoodsLines } from './GoodsLines.vue'
export { default as LineCard } from './LineCard.vue'
export { default as LineEditor } from './LineEditor.vue'
export { useGoodsLines, type Editing } from './use-goods-lines'
export { chosenUnit, unitChoices, type UnitChoice } from './unit-choices'
export { default as UnitPopup } from './UnitPopup.vue'
export { default as LineList } from './LineList.vue'
