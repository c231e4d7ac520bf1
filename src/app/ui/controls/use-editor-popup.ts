import { onMounted, ref } from 'vue'

/** A popup that opens as soon as it is mounted, and is answered once: it still takes taps while it slides away. */
export function useEditorPopup() {
  const open = ref(false)
  onMounted(() => (open.value = true))

  function close(act: () => void) {
    if (open.value) act()
    open.value = false
  }

  return { open, close }
}
