import { watch } from 'vue'
import { getAudioSpecialText, type AudioSpecialText } from '@/api/customerTrackApi'
import { usePoll } from '@/composables/usePoll'
import { useDetail } from '../context'

/**
 * A reception may end on the badge, and its recording is uploaded in the background. Until the upload is done, `check`
 * receives the state every 10 seconds. The page refreshes when it returns true.
 */
export function useReceptionPoll(
  virtualId: () => string,
  lastState: () => string | undefined,
  check: (text: AudioSpecialText) => boolean,
  request: (id: string) => Promise<{ data?: AudioSpecialText }> = id =>
    getAudioSpecialText(id, { isShowToast: 'none' }),
) {
  const { commands } = useDetail()
  const refresh = () => commands.refreshCustomerDetail()
  const poll = usePoll(
    async () => {
      const id = virtualId()
      const { data } = await request(id)
      if (id === virtualId() && data && check(data)) await refresh()
    },
    10_000,
    { onRefused: refresh },
  )
  watch(
    () => Boolean(virtualId()) && ['IN_SERVICE', 'IN_SYNC'].includes(lastState() ?? ''),
    isUnfinished => (isUnfinished ? poll.start() : poll.stop()),
    { immediate: true },
  )
}
