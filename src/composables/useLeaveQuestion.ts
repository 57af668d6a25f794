import { ask } from '@/platform/dialogs'
import { goBack, onSystemBack, pageStack, usePage } from '@/platform/pages'
import { redirectToHome } from '@/qv-base/utils/tools'

/** Goes back, or home when a link opened this page and there is no page to go back to. */
export async function goBackOrHome(pages = 1) {
  const moved = await goBack(pages)
  if (!moved.ok && moved.error.reason === 'notFound') await redirectToHome()
}

/** Returns whether this page is still the top one. Ask before moving on after a request: the user may have left. */
export function useIsOnTop() {
  const { id } = usePage().entry
  return () => pageStack().at(-1)?.id === id
}

/** `goBackOrHome` for use after a request: it does nothing when the user has left the page. */
export function useGoBack() {
  const isOnTop = useIsOnTop()
  return async (pages = 1) => {
    if (isOnTop()) await goBackOrHome(pages)
  }
}

/** Asks before leaving a form with unsaved input. Use it as `<PageLayout @back="leave">`. */
export function useLeaveQuestion(isDirty: () => boolean, onLeave?: () => void) {
  let asking = false

  /** Resolves to true when nothing would be lost, or the user agrees to lose it. */
  async function mayLeave() {
    if (asking) return false
    asking = true
    const question = {
      title: '内容尚未保存',
      content: '离开后，已填写的内容将丢失。',
      confirmText: '离开',
      cancelText: '继续填写',
      confirmColor: 'var(--bad)',
    }
    const isSure = !isDirty() || (await ask(question))
    asking = false
    if (isSure) onLeave?.()
    return isSure
  }
  const leave = async () => void ((await mayLeave()) && (await goBackOrHome()))

  onSystemBack(() => {
    if (!isDirty()) return onLeave?.()
    void leave()
    return true
  })
  return { leave, mayLeave }
}
