import { reactive } from 'vue'
import { fetchCreateCustomerPermissionApi } from '@/api/customerApi'
import { reportError } from '@/platform/log'
import { failureText } from '@/qv-base/http/failure'
import { ensureCardPermission } from '@/services/cardRights'
import { checkCardPermission, getCardPermission } from '@/utils/cardPermission'

/** May the user create customers, and does the project let people do so by hand? */
export function useCreatePermission() {
  const auth = reactive({ isLoading: true, hasAuth: false, error: '', canRetry: false })

  async function checkPermission() {
    auth.isLoading = true
    // A link may open the form before any page has stored the rights.
    await ensureCardPermission()
    auth.hasAuth = checkCardPermission('app:customer:op:create')
    // Without any right stored, the rights could not be loaded.
    auth.canRetry = !getCardPermission().length
    auth.error = auth.canRetry ? '加载失败' : '暂无权限'
    if (auth.hasAuth) {
      const { error, data } = await fetchCreateCustomerPermissionApi()
      if (error) reportError('fetchCreateCustomerPermissionApi', error)
      auth.hasAuth = !error && Number(data || 0) === 1
      auth.canRetry = Boolean(error)
      auth.error = error ? failureText(error) : '暂无权限'
    }
    auth.isLoading = false
    return auth.hasAuth
  }
  return { auth, checkPermission }
}
