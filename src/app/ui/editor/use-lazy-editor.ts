/** The editor is fetched when it is first in sight, and not with the page or the form that holds it. */
import { ref, shallowRef, watch } from 'vue'
import { useInSight } from '../page/use-refresh'
import type RichTextEditor from './RichTextEditor.vue'

export type EditorHandle = InstanceType<typeof RichTextEditor>

export const EDITOR_LOADING = '编辑器加载中...'
export const EDITOR_FAILED = '编辑器加载失败，请检查网络'

export function useLazyEditor() {
  const LoadedEditor = shallowRef<typeof RichTextEditor>()
  const hasFailed = ref(false)

  async function load() {
    LoadedEditor.value = (await import('./RichTextEditor.vue').catch(() => undefined))?.default
    hasFailed.value = !LoadedEditor.value
  }

  watch(useInSight(), (isInSight) => isInSight && !LoadedEditor.value && load(), { immediate: true })
  return { LoadedEditor, hasFailed }
}
