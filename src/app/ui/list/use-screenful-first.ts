import { computed, ref, watchEffect } from 'vue'

/** When a list first gets its rows, those that fill the screen are shown at once and the rest a frame later. */
export function useScreenfulFirst<Row>(rows: () => readonly Row[], screenful: number) {
  const isPainted = ref(false)
  const isPartial = computed(() => !isPainted.value && rows().length > screenful)
  // A timer that is set in a frame's callback runs after that frame has been painted.
  watchEffect(() => isPartial.value && requestAnimationFrame(() => setTimeout(() => (isPainted.value = true))))
  return { isPartial, drawnRows: computed(() => (isPartial.value ? rows().slice(0, screenful) : rows())) }
}
