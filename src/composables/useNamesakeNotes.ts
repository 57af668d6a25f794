import { computed, shallowRef, watch } from 'vue'
import { getTeamUserList } from '@/api/consultantApi'
import { listOf } from '@/qv-base/http/dataOf'
import { namesakeNotes, type NamedPerson } from '@/utils/namesakes'

async function loadProjectTeams(): Promise<NamedPerson[]> {
  const { data } = await getTeamUserList({ isShowToast: 'none' })
  return listOf(data).flatMap(({ teamName, userInfoList }) =>
    listOf(userInfoList).map(member => ({ ...member, teamName })),
  )
}

/**
 * What tells people of the same name apart, by user id. Only when the list itself doesn't say it, `load` is asked for
 * people with their teams or phone numbers.
 */
export function useNamesakeNotes(
  people: () => readonly NamedPerson[],
  load: () => Promise<readonly NamedPerson[]> = loadProjectTeams,
) {
  const known = shallowRef(new Map<string, NamedPerson>())
  const notes = computed(() =>
    namesakeNotes(
      people().map(one => {
        const more = known.value.get(String(one.userId))
        return { ...one, teamName: one.teamName || more?.teamName, phone: one.phone || more?.phone }
      }),
    ),
  )
  let isAsked = false
  watch(
    () => [...notes.value.values()].includes(''),
    async lacksNotes => {
      if (!lacksNotes || isAsked) return
      isAsked = true
      // Without them the names still stand there as the server sent them.
      const found = await load().catch(() => [])
      known.value = new Map(found.map(one => [String(one.userId), one]))
    },
    { immediate: true },
  )
  return notes
}
