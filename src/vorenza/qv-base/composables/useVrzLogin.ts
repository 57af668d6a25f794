import { ref } from 'vue'
import { useSubmit } from '@/composables/useSubmit'
import { showToast } from '@/platform/dialogs'
import { hideKeyboard } from '@/platform/screen'
import { verifyPhone } from '@/qv-base/utils/hlv'
import type { TenantEntry } from '../api/account'
import { authApi } from '../api/auth'
import { getSessionUser } from '../utils/gutils'
import { enterTenant, isSameId, openEstateChoose } from '../utils/roleRouting'
import { getAccount, saveAccount } from '../utils/storage'

/** 8 to 20 letters and digits, with at least one digit, one lower-case and one upper-case letter. */
export const isValidPassword = (password: string) =>
  /^(?=.*\d)(?=.*[a-z])(?=.*[A-Z])[\dA-Za-z]{8,20}$/.test(password)

/** Goes on from a login with the only or the last used tenant, else with the tenant choice. */
export async function loginAfter(account: string, tenants: TenantEntry[] | null): Promise<boolean> {
  saveAccount(account)
  if (!tenants?.length) {
    showToast('没有集团')
    return false
  }
  const { tenantId } = getSessionUser()
  const tenant = tenants.length === 1 ? tenants[0] : tenants.find(one => isSameId(one.tenantId, tenantId))
  if (tenant) return enterTenant(tenant)
  hideKeyboard()
  return openEstateChoose()
}

type Credentials = { username: string; password: string }

/** The account and password login. `before` runs with the checked credentials and may refuse by throwing. */
export function useVrzLogin(before?: (credentials: Credentials) => Promise<unknown>) {
  const acct = ref(getAccount())
  const pwd = ref('')
  const { submit: accountLogin, busy: loginLoading } = useSubmit(async () => {
    if (!acct.value || !pwd.value) return
    hideKeyboard()
    if (!verifyPhone(acct.value)) return showToast('账号输入错误，请重新输入')
    if (!isValidPassword(pwd.value)) return showToast('密码输入错误，请重新输入')
    const credentials = { username: acct.value, password: btoa(pwd.value) }
    await before?.(credentials)
    const { data } = await authApi.login(credentials)
    await loginAfter(credentials.username, data)
  })
  return { acct, pwd, accountLogin, loginLoading }
}
