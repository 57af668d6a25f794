import { ref } from 'vue'

/** A sheet that its host opens and closes by calling it. Bind `visible` one way and hear its changes by `follow`. */
export function useSheet(emit: (event: 'open' | 'close') => void) {
  const visible = ref(false)
  function open() {
    visible.value = true
    emit('open')
  }
  function onClose() {
    if (!visible.value) return
    visible.value = false
    emit('close')
  }
  return { visible, open, onClose, follow: (now: boolean) => now || onClose() }
}
