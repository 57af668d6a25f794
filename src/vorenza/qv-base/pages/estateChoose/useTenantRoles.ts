/*
 * Reads the page's query once at setup and, when the page loads, fetches the roles and the
 * tenant's name side by side. Members missing from the query become empty texts.
 */
import { computed, ref } from 'vue'
import { useLoad } from '@/composables/useLoad'
import { reportError } from '@/platform/log'
import { onPageLoad, queryTexts, usePage } from '@/platform/pages'
import { subAppAccountApi } from '../../api/account'
import { isSameId } from '../../utils/roleRouting'

/** The tenant that the page's `userId` stands for, and the user's roles in it. */
export function useTenantRoles() {
  const { userId = '', rid = '', roleName = '' } = queryTexts(usePage().entry.query)
  const tenantName = ref('')
  const roles = useLoad(() => subAppAccountApi.apiChangeTenant({ uid: userId }), {
    isEmpty: ({ roleList }) => !roleList?.length,
  })

  onPageLoad(() => {
    void roles.load()
    // The name is secondary: a failure is only reported and leaves it empty, while the roles load
    // on their own.
    subAppAccountApi.apiGetTenant().then(
      ({ data }) => (tenantName.value = data?.find(one => isSameId(one.userId, userId))?.tenantName ?? ''),
      error => reportError('tenant name', error),
    )
  })
  return { userId, rid, roleName, tenantName, roles, roleList: computed(() => roles.data?.roleList ?? []) }
}
