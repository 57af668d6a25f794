import { computed, ref } from 'vue'
import { showToast } from '@/platform/dialogs'
import { reportError } from '@/platform/log'
import { type RoleEntry, subAppAccountApi, type TenantEntry } from '../api/account'
import { cardApi } from '../api/card'
import { getSessionUser } from '../utils/gutils'
import { getRoleImg } from '../utils/roleDesc'
import { estatesOf, isSameId, setRoleAndProject, usualEstate } from '../utils/roleRouting'
import { type EstateEntry, getAuthConfig, type RoleConf } from '../utils/storage'

/** Resolves to nothing when the request fails, so that the list stays as it was. */
const dataOrNothing = <T>(request: Promise<{ data: T }>) =>
  request.then(
    ({ data }) => data ?? undefined,
    error => void reportError('project drawer', error),
  )

/** What the project drawer offers, and the switches of project and role. */
export function useEstateSwitch() {
  const user = computed(getSessionUser)
  const roleConf = ref<RoleConf>()
  const cardAvatar = ref('')
  const ownEstates = ref<EstateEntry[]>([])
  const roleList = ref<RoleEntry[]>([])
  const tenantList = ref<TenantEntry[]>([])
  const loading = ref(false)
  /** Another role, marked but not yet set: its projects are listed, and a tap on one switches both. */
  const pendingRole = ref<RoleEntry>()

  const chosenRole = computed(
    () => pendingRole.value ?? roleList.value.find(({ rid }) => isSameId(rid, user.value.currentRoleId)),
  )
  const estateList = computed(() => (pendingRole.value ? estatesOf(pendingRole.value) : ownEstates.value))
  const avatar = computed(() => cardAvatar.value || getRoleImg(roleConf.value, user.value.currentRoleCode))
  const isChosenEstate = ({ estateId }: EstateEntry) =>
    !pendingRole.value && isSameId(estateId, user.value.currentEstateId)

  async function load(withCard: boolean) {
    loading.value = true
    pendingRole.value = undefined
    roleConf.value = getAuthConfig().roleConf
    const rid = user.value.currentRoleId ?? ''
    if (withCard)
      void dataOrNothing(cardApi.getCardInfo({ type: 1 })).then(
        card => (cardAvatar.value = card?.avatar ?? ''),
      )
    ownEstates.value = (await dataOrNothing(subAppAccountApi.apiGetEstate({ rid }))) ?? ownEstates.value
    const roles = await dataOrNothing(subAppAccountApi.apiChangeTenant({ rid }))
    if (roles) {
      roleList.value = roles.roleList ?? []
      roleConf.value = roles.roleConf ?? {}
    }
    tenantList.value = (await dataOrNothing(subAppAccountApi.apiGetTenant())) ?? tenantList.value
    loading.value = false
  }

  async function switchTo(estate?: EstateEntry) {
    const {
      currentRoleId: rid = '',
      currentRoleName: roleName = '',
      currentRoleType: roleType = '',
    } = user.value
    // The session's own role serves when the role list did not load.
    const isIn = await setRoleAndProject(chosenRole.value ?? { rid, roleName, roleType }, estate)
    if (!isIn) pendingRole.value = undefined
  }

  async function chooseEstate(estate: EstateEntry) {
    if (!isChosenEstate(estate)) await switchTo(estate)
  }

  /** Resolves to true when the user has to pick one of the role's projects next. */
  async function chooseRole(role: RoleEntry): Promise<boolean> {
    if (role === chosenRole.value) return false
    const estates = estatesOf(role)
    if (!estates.length && role.roleType === 'project') {
      showToast('当前角色没有项目')
      return false
    }
    pendingRole.value = role
    const estate = usualEstate(estates, user.value.currentEstateId)
    if (estates.length && !estate) return true
    await switchTo(estate)
    return false
  }

  return {
    user,
    roleConf,
    avatar,
    loading,
    estateList,
    roleList,
    tenantList,
    pendingRole,
    chosenRole,
    isChosenEstate,
    load,
    chooseEstate,
    chooseRole,
  }
}
