import { computed, ref } from 'vue'
import { getSaleRecordingPage, moveAudiosToRecycle, type SaleNote } from '@/api/noteApi'
import { usePagedList } from '@/composables/usePagedList'
import { useSubmit } from '@/composables/useSubmit'
import { showToast } from '@/platform/dialogs'
import { useEvent } from '@/platform/events'
import { masked } from '@/platform/masked'
import { onPageHide, onPageShow, openPage, pageUrl } from '@/platform/pages'
import {
  getSaleRecordingFilter,
  setSaleRecordingFilter,
  type SavedFilterCondition,
} from '@/qvapp-beta/utils/storage'

export function noteQueryOf(conditions: readonly SavedFilterCondition[]) {
  const query: Record<string, unknown> = { moreAudioStatus: [], warn: '', visitGroup: '', hasBind: '' }
  for (const { fieldCode, defVal } of conditions) {
    const values = Array.isArray(defVal) ? defVal : []
    const joined = values.filter(value => String(value ?? '') !== '').join(',')
    if (fieldCode === 'moreAudioStatus') query.moreAudioStatus = values
    else if (joined) query[fieldCode] = joined
  }
  return query
}

/** The sale notes of the user, or of one staff member. Each list has its own filter, `conditions`. */
export function useSaleNotes(userId = '', conditions = ref<SavedFilterCondition[]>([])) {
  const record = usePagedList<SaleNote>(getSaleRecordingPage, { size: 20, params: { userId } })
  const moreSearch = computed(() => conditions.value.length > 0)
  void record.reset(noteQueryOf(conditions.value))

  let isFiltering = false
  /** The stored filter takes this list's conditions to the filter page, and brings the new ones back. */
  async function openFilter() {
    setSaleRecordingFilter(conditions.value)
    isFiltering = true
    const { ok } = await openPage('/qvapp-aicard/saleNote/filter')
    isFiltering &&= ok
  }
  /** Returns whether the filter has changed. */
  function takeFilter() {
    const chosen = isFiltering ? getSaleRecordingFilter() : conditions.value
    isFiltering = false
    if (JSON.stringify(chosen) === JSON.stringify(conditions.value)) return false
    conditions.value = chosen
    void record.reset(noteQueryOf(chosen))
    return true
  }

  const { submit: onDeleteConfirm, busy: isDeleting } = useSubmit(async ({ id }: SaleNote) => {
    await masked('', () => moveAudiosToRecycle([id]))
    showToast('删除成功')
    record.remove(id)
  })

  // The filter page, the recycle bin, the binding and the recording page can all change what is listed.
  let isCovered = false
  let isOutdated = false
  function noteChange() {
    if (isCovered) isOutdated = true
    // Saved on a page that the user has left before the response.
    else if (!isDeleting.value) void record.rebuild()
  }
  useEvent('recordingsChanged', noteChange)
  useEvent('bindResult', ({ success }) => success && noteChange())
  onPageHide(() => (isCovered = true))
  onPageShow(() => {
    if (isCovered && !takeFilter() && isOutdated) void record.rebuild()
    isCovered = isOutdated = false
  })

  const showBind = ({ id }: SaleNote) => openPage(pageUrl('/pages/bind/index', { audioId: id ?? '' }))

  return { record, moreSearch, openFilter, showBind, onDeleteConfirm }
}
