/*
 * Adds the kind of page for a running reception and passes calls on to its late-loaded view;
 * `init` and `load` both run `open`, and `load` also reports whether a failure was set.
 */
import DetailSkeleton from '../components/DetailSkeleton.vue'
import { lateView } from '@/components/page/lateView'
import { definePart } from '../context'

interface LiveView {
  open(): Promise<void>
  fetchFragments(): Promise<void>
  askBeforeLeaving(): boolean
}

/** A reception that still runs: no recording yet, but what the badge sends and the AI notices meanwhile. */
export default definePart(detail => {
  const live = lateView<LiveView>(() => import('../live/LiveReception.vue'), DetailSkeleton)
  const open = () => {
    detail.failure = undefined
    detail.baseLoading = true
    // Resolves only after the view is there and its own `open` has ended, so `load` can read
    // `detail.failure` right after.
    return new Promise<void>(done =>
      live.use(async view => {
        await view.open()
        detail.baseLoading = false
        done()
      }),
    )
  }
  detail.add('kinds', {
    id: 'live',
    when: () => detail.isAiReceptionType,
    init: open,
    async load() {
      await open()
      return !detail.failure
    },
    body: live.view,
  })
  return {
    fetchFragments: async () => live.shown()?.fetchFragments(),
    // While no view is shown the answer is false.
    askBeforeLeaving: () => live.shown()?.askBeforeLeaving() ?? false,
  }
})
