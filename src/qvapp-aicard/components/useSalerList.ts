/*
 * Loads the sales staff for a picker and narrows them by a search name, all as reactive state.
 * `load` builds a request and hands it to `fill`, which keeps it for `retry` and lets only the
 * latest answer in. The rows then pass through two computed steps: `list` applies the search, and
 * `people` drops the hidden ids and shapes the rest for display.
 */
import { computed, ref, shallowRef } from 'vue'
import { getSalesConsultantList, type StaffRow } from '@/api/consultantApi'
import { useLatest } from '@/composables/useLatest'
import { dataOf, listOf } from '@/qv-base/http/dataOf'
import { failureText } from '@/qv-base/http/failure'
import { isFoundBy } from '@/utils/highlight'
import { sameId } from '@/utils/ids'

export interface SalerPickerProps {
  title?: string
  confirmText?: string
  /** People who can't be chosen here. */
  hideIds?: readonly string[]
}

type StaffRequest = () => Promise<StaffRow[]>

/** The sales staff of a picker that searches among them. */
export function useSalerList(props: SalerPickerProps) {
  const allList = shallowRef<StaffRow[]>([])
  const isLoading = ref(false)
  const error = ref('')
  const name = ref('')
  let lastRequest: StaffRequest | undefined
  const { begin } = useLatest()
  const list = computed(() => allList.value.filter(row => isFoundBy(name.value, row.userName)))
  const people = computed(() =>
    list.value
      .filter(({ userId }) => !(props.hideIds ?? []).map(String).includes(String(userId)))
      .map(row => ({
        userId: String(row.userId),
        userName: row.onTheJob === false ? `${row.userName} (离职)` : row.userName,
        avatar: row.avatarFileId?.url,
        teamName: row.teamName,
      })),
  )

  async function fill(request: StaffRequest) {
    // Taken before the request, so that an answer overtaken by a later `fill` touches neither the
    // rows nor the error nor the loading flag.
    const isLatest = begin()
    lastRequest = request
    name.value = error.value = ''
    allList.value = []
    isLoading.value = true
    // A caught failure yields undefined: the list ends up empty, `error` is set and `isLoaded`
    // stays false.
    const rows = await request().catch(thrown => {
      if (isLatest()) error.value = failureText(thrown)
    })
    if (!isLatest()) return
    isLoading.value = false
    allList.value = rows ?? []
  }

  /** Who is chosen already stays on offer, also after leaving or a promotion. */
  const load = (inTeam: boolean | undefined, version: string, chosen: readonly StaffRow[]) =>
    fill(async () => {
      const rows = listOf(dataOf(await getSalesConsultantList({ noAdmin: true, inTeam }, version)))
      // With rows 1 and 2 and the chosen people 2 and 3, the result is 1, 2, 3: only the missing
      // person is appended.
      const isListed = (one: StaffRow) => rows.some(({ userId }) => sameId(userId, one.userId))
      return [...rows, ...chosen.filter(one => !isListed(one))]
    })

  // Runs the same closure again, with the team, version and chosen people of the last `load`;
  // before the first one it does nothing.
  const retry = () => lastRequest && fill(lastRequest)
  /** Confirming a list that hasn't arrived would drop the people who are chosen already. */
  const isLoaded = computed(() => !isLoading.value && !error.value)

  return { allList, people, list, name, isLoading, isLoaded, error, retry, load }
}
