import { computed, ref, shallowRef } from 'vue'
import { getSalesConsultantList, type StaffRow } from '@/api/consultantApi'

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

  async function load(inTeam: boolean | undefined, version: string) {
    name.value = ''
    allList.value = []
    isLoading.value = true
    const { error, data } = await getSalesConsultantList({ noAdmin: true, inTeam }, version)
    isLoading.value = false
    allList.value = !error && Array.isArray(data) ? data : []
  }
  return { allList, people, list, name, isLoading, load }
}
