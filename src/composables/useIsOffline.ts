import { onScopeDispose, ref } from 'vue'
import { networkType, onNetworkChange } from '@/platform/system'

/** For the pages before the session, which request nothing until the user has typed something. */
export function useIsOffline() {
  const isOffline = ref(false)
  void networkType().then(type => (isOffline.value = type === 'none'))
  onScopeDispose(onNetworkChange(({ connected }) => (isOffline.value = !connected)))
  return isOffline
}
