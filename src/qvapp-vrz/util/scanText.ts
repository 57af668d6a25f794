import { showToast } from '@/platform/dialogs'
import { asPhoneError } from '@/platform/phone'
import { scanCode } from '@/platform/scan'

/** The text of a scanned code, or undefined. Only a missing or forbidden camera is reported to the user. */
export async function scanText(): Promise<string | undefined> {
  try {
    return await scanCode()
  } catch (thrown) {
    const { reason, message } = asPhoneError(thrown)
    if (reason === 'denied' || reason === 'notAvailable') showToast(message)
  }
}
