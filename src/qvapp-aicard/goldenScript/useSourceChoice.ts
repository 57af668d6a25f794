/*
 * Holds the choice of up to five consultants and saves it. Loaded rows bring in the ticks of the
 * server, but only when a consultant is first seen; from then on the user's toggles decide.
 */
import { computed, reactive, ref } from 'vue'
import { useLoad } from '@/composables/useLoad'
import { useSave, type Outcome } from '@/composables/useSave'
import { showToast } from '@/platform/dialogs'
import { listOf } from '@/qv-base/http/dataOf'
import { isFoundBy } from '@/utils/highlight'
import { getSourceConsultants, saveSourceConsultants } from './api/goldenQuotes'

const maxSources = 5

/** The consultants to draw quotes from. Ticks survive a search. */
export function useSourceChoice(onSaved: () => Outcome, sourceConfigId?: string, pause?: number) {
  const keyword = ref('')
  const selectedIds = reactive(new Set<string>())
  const seen = new Set<string>()
  const hasChanged = ref(false)

  const consultants = useLoad(async (name: string) => listOf((await getSourceConsultants(name)).data), {
    onLoaded(rows) {
      for (const { consultantId, isChoose } of rows) {
        // A later search must not tick again what the user has unticked.
        if (isChoose === 1 && !seen.has(consultantId)) selectedIds.add(consultantId)
        seen.add(consultantId)
      }
    },
  })
  const rows = computed(() => (consultants.data ?? []).filter(({ name }) => isFoundBy(keyword.value, name)))

  function toggleCheck(id: string) {
    // `delete` tells whether the id was ticked, so one call either unticks it or goes on to tick
    // it. Unticking thus works at the limit too.
    if (!selectedIds.delete(id)) {
      if (selectedIds.size >= maxSources) return showToast('最多可选择5位销售')
      selectedIds.add(id)
    }
    hasChanged.value = true
  }

  const { save, busy } = useSave(
    async () => {
      // An empty choice is not sent.
      if (!selectedIds.size) return
      // Sends the whole selection, including ticks that the current search hides.
      await saveSourceConsultants([...selectedIds], sourceConfigId)
      hasChanged.value = false
      showToast('保存成功')
      return onSaved()
    },
    { pause },
  )

  return { keyword, selectedIds, hasChanged, consultants, rows, toggleCheck, save, busy }
}
