/*
 * Backs a page on which one consultant is picked from a list of teams. The page query is read into
 * `options` first, and then the teams and `unable` load side by side; the first team answer
 * preselects the consultant whom the query names. A search loads the teams again with the new
 * keywords. Confirming checks the choice with the server, stores the merged record and goes back.
 */
import { computed, reactive, ref, shallowRef } from 'vue'
import { goBackOrHome, useIsOnTop } from '@/composables/goBackOrHome'
import { useLoad } from '@/composables/useLoad'
import { useSubmit } from '@/composables/useSubmit'
import { showToast } from '@/platform/dialogs'
import { onPageLoad, queryTexts, usePage } from '@/platform/pages'
import { storage } from '@/platform/storage'
import { sameId } from '@/utils/ids'
import { getCurrentIdsSync } from '@/vorenza/qv-base/utils/gutils'
import { visitApi } from '../util/api/visit'
import type { ConsultantRow, ConsultantTeam } from '../util/api/visitRecords'
import { choosableTeams, saleReceptionMap } from '../util/consultant'

/** The desk needs a choice and checks it with the visitor's phone; the module sends the consultant's own. */
export type PickerVariant = 'desk' | 'module'

/** The full-page consultant pickers. The opener reads the result from storage. */
export function useConsultantPicker(variant: PickerVariant) {
  const page = usePage()
  const { estateId } = getCurrentIdsSync()
  let options: Record<string, string | undefined> = {}
  const confirmVal = ref('')
  const teamIdx = ref(0)
  const selectSales = shallowRef<ConsultantRow>()

  const consultants = useLoad(
    async () => {
      const { data } = await visitApi.getVisitSaleList({ estateId, searchKey: confirmVal.value })
      return choosableTeams<ConsultantRow, ConsultantTeam>(data)
    },
    {
      onFirstLoaded(groups) {
        selectTeam(0)
        // `??=` keeps a consultant whom the user has already tapped while the list was loading.
        selectSales.value ??= groups
          .flatMap(group => group.userSet)
          .find(row => sameId(row.saleId, options.saleId))
      },
    },
  )
  const unable = useLoad(() => visitApi.getEstateUnenableUsers({ estateId }))

  // Tab 0 shows every team, and tab n the team at n - 1: with `teamIdx` 2, only `at` 1 passes.
  // Teams without members are dropped in both cases.
  const groups = computed(() =>
    (consultants.data ?? []).filter(
      (group, at) => group.userSet.length && [0, at + 1].includes(teamIdx.value),
    ),
  )

  function selectTeam(index: number) {
    teamIdx.value = index
    page.scrollTo({ top: 0, duration: 0 })
  }

  function search(keywords: string) {
    // One or two digits are refused before the list is touched, so "12" shows the toast and "123"
    // searches. An empty text passes, and so takes the filter off again.
    if (/^\d{1,2}$/.test(keywords)) return showToast('请输入3位以上数字')
    confirmVal.value = keywords
    void consultants.load()
  }

  const isOnTop = useIsOnTop()
  const { submit: toConfirm, busy } = useSubmit(async () => {
    const chosen = selectSales.value
    if (!chosen && variant === 'desk') return
    // An id that was missing when the address was built arrives as the text "undefined", and is
    // sent as an empty one.
    const { data } = await visitApi.checkSaleValid({
      estateId,
      saleId: chosen?.saleId ?? '',
      phone: (variant === 'desk' ? options.phone : chosen?.phone) ?? '',
      repSaleId: options.repSaleId === 'undefined' ? '' : (options.repSaleId ?? ''),
    })
    // The check may answer after the user has left. Going on would store a choice and move
    // whatever page is on top by then.
    if (!isOnTop()) return
    if (!chosen?.enableReceive) {
      const duty = saleReceptionMap[String(chosen?.saleSchedualStatus)]?.text ?? ''
      return showToast({ title: `当前置业顾问${duty}不可分配，请重新选择`, duration: 3000 })
    }
    // Later spreads win: the server's answer replaces fields of the list row, and the last two
    // fields replace both. The record has to be stored before the page goes back.
    storage.set('confirmChooseConsultant', {
      ...chosen,
      ...data,
      saleStatus: 0,
      sourceType: options.sourceType,
    })
    await goBackOrHome()
  })

  onPageLoad(query => {
    options = queryTexts(query)
    void consultants.load()
    void unable.load()
  })

  return reactive({
    consultants,
    unable,
    groups,
    teamIdx,
    confirmVal,
    selectSales,
    selectTeam,
    search,
    toConfirm,
    busy,
  })
}
