import { defineComponent, h, setTransitionHooks, type TransitionHooks } from 'vue'
import PageFrame from './PageFrame.vue'
import { isWaiting } from './changes'
import PageFailed from './PageFailed.vue'
import './pages.css'
import { stack } from './stack'
import { isStuck } from './start'
import { leave } from './transitions'

// A closed page's component ends at once; its last picture stays in the document until it has slid out.
const hooks: TransitionHooks = {
  mode: 'default',
  persisted: false,
  beforeEnter() {},
  enter() {},
  leave: (frame, remove) => leave(frame as unknown as Element, remove),
  clone: () => hooks,
}

export const PageHost = defineComponent({
  name: 'PageHost',
  setup: () => () =>
    h('main', { class: 'pages' }, [
      ...stack
        .filter(page => page.component)
        .map(page => {
          const frame = h(PageFrame, { key: page.entry.id, page })
          setTransitionHooks(frame, hooks)
          return frame
        }),
      isStuck.value ? h(PageFailed, { key: 'stuck', onAgain: () => window.location.reload() }) : null,
      isWaiting.value ? h('div', { key: 'waiting', class: 'page-waiting', role: 'progressbar' }) : null,
    ]),
})
