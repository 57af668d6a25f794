import { defineComponent, h, onErrorCaptured, type PropType } from 'vue'
import type { View } from '@/composables/pagePlaces'

/** What stands in one place of a page. Props are read here: when they change, nothing else is drawn anew. */
export default defineComponent({
  props: { views: { type: Array as PropType<readonly View[]>, required: true } },
  setup(props) {
    /** Popups whose code did not load: closed now, each tries again when it is next opened. */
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
