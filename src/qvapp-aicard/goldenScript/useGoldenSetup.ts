import { reactive } from 'vue'
import { useLatest } from '@/composables/useLatest'
import { usePoll } from '@/composables/usePoll'
import { failureText } from '@/qv-base/http/failure'
import { getAnalysisStatusByEstate, getSourceConfig } from './api/goldenQuotes'

/** Polls the project's set-up every 2 s until its quotes are generated, then calls `onReady` once. */
export function useGoldenSetup(onReady: () => unknown) {
  const setup = reactive({
    state: 'checking' as 'checking' | 'noSources' | 'generating' | 'ready',
    sourceConfigId: '',
    error: '',
  })

  async function getInitSet() {
    // Only the first of a run of failures shows a toast.
    const toast = setup.error ? 'none' : 'error'
    const { data: config } = await getSourceConfig(toast)
    setup.sourceConfigId = config?.sourceConfigId ?? ''
    // A configuration whose fields are all empty counts as missing.
    if (!Object.values(config ?? {}).join('')) return 'noSources'
    const { data: generateStatus } = await getAnalysisStatusByEstate(toast)
    return generateStatus === 'FINISH' && setup.sourceConfigId ? 'ready' : 'generating'
  }

  const { begin } = useLatest()
  const poll = usePoll(
    async () => {
      // A check that was running while the sources were saved must not overwrite the new one.
      const isLatest = begin()
      try {
        const state = await getInitSet()
        if (!isLatest()) return false
        setup.state = state
        setup.error = ''
      } catch (thrown) {
        if (!isLatest()) return false
        setup.error = failureText(thrown)
      }
      if (setup.state !== 'ready') return true
      void onReady()
      return false
    },
    2000,
    { immediate: true },
  )

  function check() {
    Object.assign(setup, { state: 'checking', error: '' })
    poll.start()
  }
  return { setup, check }
}
