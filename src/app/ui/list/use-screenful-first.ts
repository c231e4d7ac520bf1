import { computed, ref, watchEffect } from 'vue'
import { afterPaint } from '@/app/platform/paint'

/** When a list first gets its rows, those that fill the screen are shown at once and the rest a frame later. */
export function useScreenfulFirst<Row>(rows: () => readonly Row[], screenful: number) {
  const isPainted = ref(false)
  const isPartial = computed(() => !isPainted.value && rows().length > screenful)
  watchEffect(() => isPartial.value && afterPaint(() => (isPainted.value = true)))
  return { isPartial, drawnRows: computed(() => (isPartial.value ? rows().slice(0, screenful) : rows())) }
}
