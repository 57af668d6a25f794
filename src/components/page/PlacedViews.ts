import { defineComponent, h, onErrorCaptured, type PropType } from 'vue'
import type { View } from '@/composables/pageParts'

/** Renders the views of one place. Their props are read here, so a change doesn't re-render the whole page. */
export default defineComponent({
  props: { views: { type: Array as PropType<readonly View[]>, required: true } },
  setup(props) {
    /** Popups whose code failed to load. They are closed, and load again when next opened. */
    const missing = new Set<string>()
    onErrorCaptured((_, child) => {
      if (child?.$.type.name !== 'AsyncComponentWrapper') return
      const popup = props.views.find(({ id }) => id === child.$.vnode.key)
      const close = popup?.props?.()['onUpdate:visible'] as ((now: boolean) => void) | undefined
      if (!close) return
      missing.add(popup!.id)
      close(false)
    })
    return () =>
      props.views.map(({ id, view, props: read }) => {
        const given = read?.()
        if (given?.visible) missing.delete(id)
        return missing.has(id) ? null : h(view, { key: id, ...given })
      })
  },
})
