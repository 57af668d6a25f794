/*
 * Shows one panel for the whole page: the first call mounts it, and later calls only change the
 * reactive `shown` handed to it.
 */
import { createApp, reactive } from 'vue'
import PhonePanel from './PhonePanel.vue'

const shown = reactive({ open: true, section: '' })
let mounted = false

export function openPanel(section = '') {
  shown.open = true
  shown.section = section
  if (mounted) return
  mounted = true
  const place = document.createElement('div')
  document.body.append(place)
  createApp(PhonePanel, { shown, onOpen: () => openPanel(), onClose: () => (shown.open = false) }).mount(
    place,
  )
}
