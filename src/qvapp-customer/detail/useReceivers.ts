/*
 * Loads the people a customer can be handed to and completes their records with faces and phone
 * numbers from the project's members. A failure among the members costs just these additions,
 * while a failure of the receivers' own list raises loadError. Calls may overlap: the refs are
 * shared, so only the latest call may publish its result.
 */
import { ref, shallowRef } from 'vue'
import type { VorId } from '@/api/customerApi'
import { collaborateProjectMembers, type ProjectMember } from '@/api/customerCollaborateApi'
import { useLatest } from '@/composables/useLatest'
import { showToast } from '@/platform/dialogs'
import { reportError } from '@/platform/log'
import { getUserInfoSync } from '@/qv-base/utils/store'
import { getRedistributeTargets, type Receiver } from './api'

/** The address of a face; a bare file id is none. */
export function imageUrl(avatar: Receiver['avatar']): string {
  const address = typeof avatar === 'string' ? avatar : (avatar?.url ?? '')
  // An empty value or bare digits such as "12345" give no address; anything else passes unchanged.
  return /^\d*$/.test(address) ? '' : address
}

/** Lists each person once; a later record replaces an earlier one. */
const unique = (list: readonly Receiver[]) => [...new Map(list.map(one => [String(one.id), one])).values()]

/** The salespeople who may receive a customer. */
export function useReceivers(vorId: () => VorId) {
  // Changes are noticed when the whole list is replaced, not when a receiver in it is altered.
  const consultantList = shallowRef<Receiver[]>([])
  const loading = ref(false)
  const loadError = ref(false)
  const latest = useLatest()

  async function loadMembers(): Promise<Map<string, ProjectMember>> {
    const { error, data } = await collaborateProjectMembers()
    if (error || !Array.isArray(data)) throw error ?? new Error('销售头像信息获取失败')
    // The answer may list groups with people inside or the people themselves; a group without
    // people adds nobody.
    const members = data.flatMap(entry => ('userInfo' in entry ? (entry.userInfo ?? []) : [entry]))
    // The current user comes last, so their own record replaces the one in the members' list.
    const known = [...members, getUserInfoSync()] as ProjectMember[]
    return new Map(known.map(member => [String(member.id), member]))
  }

  /** The receivers' records know less of faces and numbers than those of the project's members. */
  async function loadMemberPresentation(list: Receiver[]): Promise<Receiver[]> {
    try {
      const members = await loadMembers()
      return list.map(one => {
        // Ids are compared as text because one source may send numbers and the other strings. The
        // receiver's own data wins, and an empty string counts as missing.
        const member = members.get(String(one.id))
        return {
          ...one,
          phone: one.phone || member?.phone,
          avatarUrl: imageUrl(one.avatar) || imageUrl(member?.avatar),
        }
      })
    } catch (error) {
      reportError('avatars of consultants', error)
      showToast('部分销售头像加载失败')
      return list.map(one => ({ ...one, avatarUrl: imageUrl(one.avatar) }))
    }
  }

  async function fetchConsultants() {
    const isLatest = latest.begin()
    consultantList.value = []
    loading.value = true
    loadError.value = false
    try {
      const { data } = await getRedistributeTargets(vorId())
      if (!Array.isArray(data)) throw new Error('重分配接收人列表获取失败')
      // Records without an id go first, since they would share one key and be taken for the same
      // person.
      const list = await loadMemberPresentation(unique(data.filter(({ id }) => id)))
      if (isLatest()) consultantList.value = list
    } catch (error) {
      reportError('consultants to reassign to', error)
      // An outdated failure is still reported, but it must not mark the newer list as failed.
      if (isLatest()) loadError.value = true
    } finally {
      if (isLatest()) loading.value = false
    }
  }

  return { consultantList, loading, loadError, fetchConsultants }
}
