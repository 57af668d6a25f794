import { ask } from '../dialogs'
import { PhoneError } from '../phone'

/**
 * Browsers copy and share only shortly after a tap. When the work before it took too long, one more tap is asked
 * for; `work` then runs inside that tap.
 */
export async function afterTap<T>(work: () => Promise<T>, question: string, button: string): Promise<T> {
  try {
    return await work()
  } catch (thrown) {
    if ((thrown as Error).name !== 'NotAllowedError' || navigator.userActivation?.isActive) throw thrown
  }
  let result: Promise<T> | undefined
  const inTap = (event: Event) => {
    if ((event.target as Element).closest('.van-dialog__confirm')) result = work()
  }
  document.addEventListener('click', inTap, true)
  const agreed = await ask({ content: question, confirmText: button })
  document.removeEventListener('click', inTap, true)
  if (!agreed || !result) throw new PhoneError('cancelled', 'cancel')
  return result
}
