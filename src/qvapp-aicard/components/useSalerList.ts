import { computed, ref, shallowRef } from 'vue'
import { getSalesConsultantList, getTeamUserList, type StaffRow } from '@/api/consultantApi'
import { useLatest } from '@/composables/useLatest'

export interface SalerPickerProps {
  title?: string
  confirmText?: string
  /** People who can't be chosen here. */
  hideIds?: readonly string[]
}

/** The sales staff of a picker that searches among them. */
export function useSalerList(props: SalerPickerProps) {
  const allList = shallowRef<StaffRow[]>([])
  const isLoading = ref(false)
  const name = ref('')
  const { begin } = useLatest()
  const list = computed(() => allList.value.filter(row => (row.userName ?? '').includes(name.value)))
  const people = computed(() =>
    list.value
      .filter(({ userId }) => !(props.hideIds ?? []).map(String).includes(String(userId)))
      .map(row => ({
        userId: String(row.userId),
        userName: row.onTheJob === false ? `${row.userName} (离职)` : row.userName,
        avatar: row.avatarFileId?.url ?? row.avatar,
        teamName: row.teamName,
      })),
  )

  async function fill(request: () => Promise<StaffRow[] | undefined>) {
    const isLatest = begin()
    name.value = ''
    allList.value = []
    isLoading.value = true
    const rows = await request().catch(error => console.warn('sales staff', error))
    if (!isLatest()) return
    isLoading.value = false
    allList.value = Array.isArray(rows) ? rows : []
  }

  const load = (inTeam: boolean | undefined, version: string) =>
    fill(async () => (await getSalesConsultantList({ noAdmin: true, inTeam }, version)).data)

  /** Every member of every team of the project. */
  const loadTeams = () =>
    fill(async () => {
      const { data } = await getTeamUserList({ params: { noAdmin: true } })
      return (data ?? []).flatMap(team => team.userInfoList ?? [])
    })

  return { allList, people, list, name, isLoading, load, loadTeams }
}
