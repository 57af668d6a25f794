import { ask } from '@/platform/dialogs'
import { goBack, onSystemBack } from '@/platform/pages'
import { redirectToHome } from '@/qv-base/utils/tools'

/** A page that a link has opened has none below it. */
export async function goBackOrHome(pages = 1) {
  const moved = await goBack(pages)
  if (!moved.ok && moved.error.reason === 'notFound') await redirectToHome()
}

/** Asks before a form with unsaved input is left; give `leave` to the title bar, with its own back turned off. */
export function useLeaveQuestion(isDirty: () => boolean, onLeave?: () => void) {
  let asking = false

  async function leave() {
    if (asking) return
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
    if (!isSure) return
    onLeave?.()
    await goBackOrHome()
  }

  onSystemBack(() => {
    if (!isDirty()) return onLeave?.()
    void leave()
    return true
  })
  return { leave }
}
