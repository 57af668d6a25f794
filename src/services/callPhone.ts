import { dial } from '@/platform/apps'
import { showToast } from '@/platform/dialogs'
import { reportError } from '@/platform/log'
import { buildDialPhone, isVirtualPhone } from '@/utils/phoneWay'

/** What to dial of a stored number. A toast says why when it is empty. */
export function checkedDialPhone(phone: unknown, areaCode?: unknown): string {
  const dialPhone = buildDialPhone(phone, areaCode)
  if (!dialPhone) showToast(isVirtualPhone(phone) ? '虚拟手机号不支持拨打' : '号码不完整，无法拨打')
  return dialPhone
}

/** Returns whether the call has begun. Only then does it count as a follow-up. */
export async function callPhone(phone: unknown, areaCode?: unknown): Promise<boolean> {
  const dialPhone = checkedDialPhone(phone, areaCode)
  if (!dialPhone) return false
  try {
    await dial(dialPhone)
    return true
  } catch (error) {
    reportError('dial', error)
    showToast('拨号失败')
    return false
  }
}
