import { reactive } from 'vue'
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
    if (!Object.keys(config ?? {}).length) return 'noSources'
    const { data: generateStatus } = await getAnalysisStatusByEstate(toast)
    return generateStatus === 'FINISH' && setup.sourceConfigId ? 'ready' : 'generating'
  }

  const poll = usePoll(
    async () => {
      try {
        setup.state = await getInitSet()
        setup.error = ''
      } catch (thrown) {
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
