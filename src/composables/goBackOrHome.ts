import { goBack, pageStack, usePage } from '@/platform/pages'
import { isSignedIn } from '@/qv-base/utils/store'
import { redirectToHome } from '@/qv-base/utils/tools'

/** Goes back, or home when a link opened this page and there is no page to go back to. */
export async function goBackOrHome(pages = 1) {
  const moved = await goBack(pages)
  if (!moved.ok && moved.error.reason === 'notFound') await redirectToHome()
}

/** Without a session and a page below, as behind a shared link, `goBackOrHome` leads nowhere. */
export const hasWayBack = () => pageStack().length > 1 || isSignedIn()

/** Returns whether this page is still the top one. Ask before moving on after a request: the user may have left. */
export function useIsOnTop() {
  const { id } = usePage().entry
  return () => pageStack().at(-1)?.id === id
}
