import { reactive, ref } from 'vue'
import {
  getRecordingCenterPage,
  parseRecordingCenterPage,
  type RecordingCenterQuery,
  type RecordingCenterRecord,
} from '@/api/recordingCenter'
import { usePagedList } from '@/composables/usePagedList'

/** The centre's recordings. The rows on screen stay when a load fails. */
export function useRecordingList() {
  const filter = reactive<RecordingCenterQuery>({})
  /** Set while the rows don't answer the current filter because its first page failed. */
  const errorMessage = ref('')
  let size = 20

  const record = usePagedList<RecordingCenterRecord>(
    async ({ page }) => {
      const answer = parseRecordingCenterPage((await getRecordingCenterPage({ ...filter, page, size })).data)
      if (answer.page !== page)
        throw new TypeError(
          page === 1 ? '录音中心首页页码不符合接口契约' : '录音中心下一页页码不符合接口契约',
        )
      size = answer.size
      return { content: answer.records, total: answer.total, hasMore: page * size < answer.total }
    },
    { key: 'audioId' },
  )

  async function loadFirstPage(changes: RecordingCenterQuery = {}) {
    Object.assign(filter, changes)
    errorMessage.value = ''
    const isLoaded = await record.refresh()
    if (record.error) errorMessage.value = '录音中心加载失败，请稍后重试'
    return isLoaded
  }
  const loadNextPage = () => !errorMessage.value && record.loadMore()

  return { filter, record, errorMessage, loadFirstPage, loadNextPage }
}
