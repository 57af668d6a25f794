import { goBackOrHome } from '@/composables/goBackOrHome'
import { pageStack } from '@/platform/pages'

const folder = 'qv-base/pages/voiceprint/'

/** Back to where the enrolment began: consent and start page have nothing more to say. */
export function leaveVoiceprint() {
  const pages = pageStack()
  const before = pages.findLastIndex(({ route }) => !route.startsWith(folder))
  return goBackOrHome(pages.length - 1 - before)
}
