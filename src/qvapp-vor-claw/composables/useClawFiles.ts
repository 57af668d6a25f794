/*
 * Holds the state of a file browser: the folder path, the pages loaded so far, the sort order and
 * a search over the loaded names. Rows arrive through loadFiles; a change of folder or order goes
 * through reload, which empties the list first, while loadMore appends. Loads may overlap, and one
 * that was overtaken changes neither rows, error nor the loading flag.
 */
import { computed, reactive, ref, shallowRef } from 'vue'
import { useLatest } from '@/composables/useLatest'
import { useReread } from '@/composables/useReread'
import { reportError } from '@/platform/log'
import { listOf } from '@/qv-base/http/dataOf'
import { failureText } from '@/qv-base/http/failure'
import { isFoundBy } from '@/utils/highlight'
import { firstText } from '@/utils/looseFields'
import { fetchFiles, type ClawFileRecord } from './clawApi'
import { checkAnswer } from './clawRequest'

export interface ClawFileItem extends ClawFileRecord {
  name: string
  isDirectory: boolean
}
interface Folder {
  id?: string
  name: string
}

const loadFailed = '获取文件列表失败'

/**
 * The cleaned fields follow the spread and so win over the raw ones. A folder is known by its flag
 * or by its type in any letter case.
 */
const fileItemOf = (record: ClawFileRecord): ClawFileItem => ({
  ...record,
  id: firstText(record, 'id'),
  name: firstText(record, 'name') || '未命名文件',
  isDirectory: !!record.isDirectory || firstText(record, 'type').toUpperCase() === 'DIRECTORY',
})

export function useClawFiles() {
  const { begin } = useLatest()
  const files = shallowRef<ClawFileItem[]>([])
  const loading = ref(false)
  const error = ref('')
  /** The next page to load; none when everything is loaded. */
  const nextToken = ref<number>()
  const searchText = ref('')
  const sortOrder = ref<'DESC' | 'ASC'>('DESC')
  const sortLabel = computed(() => (sortOrder.value === 'DESC' ? '最新优先' : '最早优先'))
  // The root has no id, so its parentId goes out undefined. The path must keep at least one entry,
  // because loadFiles reads the last one as the folder to list.
  const folderPath = ref<Folder[]>([{ name: '全部文件' }])
  const filteredFiles = computed(() => files.value.filter(({ name }) => isFoundBy(searchText.value, name)))
  let lastAppended = false

  /** A failure is kept in `error`. */
  async function loadFiles(append = false) {
    if (append && (!nextToken.value || loading.value)) return
    const page = append ? nextToken.value! : 1
    const isLatest = begin()
    lastAppended = append
    loading.value = true
    error.value = ''
    try {
      const parentId = folderPath.value.at(-1)!.id
      const answer = await fetchFiles({ parentId, sortOrder: sortOrder.value, page, size: 50 })
      if (!isLatest()) return
      const data = checkAnswer(answer, loadFailed)
      if (!Array.isArray(data?.items)) throw new Error('files response missing items')
      files.value = [...(append ? files.value : []), ...listOf(data.items).map(fileItemOf)]
      // An empty page ends the list even when the total promises more, or loadMore could go on for
      // ever. With a total of 120, the list has more to come at 50 and 100 rows and ends at 120.
      const hasMore = data.items.length > 0 && files.value.length < Number(data.total)
      nextToken.value = hasMore ? page + 1 : undefined
    } catch (thrown) {
      if (!isLatest()) return
      reportError('loadFiles', thrown)
      error.value = failureText(thrown, loadFailed)
    } finally {
      if (isLatest()) loading.value = false
    }
  }

  /** Goes on until a page brings something that the search shows. */
  async function loadMore() {
    // With 3 hits shown and a next page without a hit, the count stays 3 and one more page is
    // fetched.
    const shown = filteredFiles.value.length
    do await loadFiles(true)
    while (nextToken.value && !loading.value && !error.value && filteredFiles.value.length === shown)
  }

  function reload(path = folderPath.value) {
    folderPath.value = path
    files.value = []
    nextToken.value = undefined
    return loadFiles()
  }

  function backToParentFolder() {
    // False means that the root is shown and nothing was done; true comes back before the parent
    // folder has loaded.
    if (folderPath.value.length < 2) return false
    void reload(folderPath.value.slice(0, -1))
    return true
  }

  async function enterFolder({ id, name, isDirectory }: ClawFileItem) {
    if (isDirectory && id) await reload([...folderPath.value, { id, name }])
  }

  async function goToFolder({ id }: Folder) {
    // The root is found by its undefined id. In a path of root, A and B, choosing A keeps the
    // first two entries.
    const at = folderPath.value.findIndex(folder => folder.id === id)
    if (at >= 0) await reload(folderPath.value.slice(0, at + 1))
  }

  async function toggleSortOrder() {
    if (loading.value) return
    sortOrder.value = sortOrder.value === 'DESC' ? 'ASC' : 'DESC'
    await reload()
  }

  useReread(async () => {
    await loadFiles()
    return !error.value
  })

  return reactive({
    files,
    loading,
    error,
    nextToken,
    searchText,
    sortOrder,
    sortLabel,
    folderPath,
    filteredFiles,
    loadFiles,
    loadMore,
    // A failure leaves nextToken as it was, so a further page that failed is asked for again
    // instead of the first one.
    retry: () => loadFiles(lastAppended),
    backToParentFolder,
    enterFolder,
    goToFolder,
    toggleSortOrder,
  })
}
