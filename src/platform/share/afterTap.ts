import { ask } from '../dialogs'
import { PhoneError } from '../phone'

/**
 * Browsers copy, share and open windows only shortly after a tap. iPhones refuse it after any request, even while
 * `userActivation.isActive` is still true. The user is then asked for one more tap, and `work` runs inside it.
 */
export async function afterTap<T>(work: () => Promise<T>, question: string, button: string): Promise<T> {
  try {
    return await work()
  } catch (thrown) {
    if ((thrown as Error).name !== 'NotAllowedError') throw thrown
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
