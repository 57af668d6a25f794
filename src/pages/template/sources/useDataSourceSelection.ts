/*
 * Keeps the chosen data sources of one editor in step with the store, the scene's catalogue and
 * the check for deleted files. The caller fills `params` first, then loads the catalogue, which
 * may add presets to the list. Each change of the selection starts a new check, whose marks are
 * laid over the display rows without being stored.
 */
import { computed, reactive, shallowRef, watch } from 'vue'
import { getValidResourceFilesByIds, previewResourceFile } from '@/api/resourceFilesApi'
import { checkPersonalKnowledgeFiles, fetchSceneDataSources } from '@/api/template-api'
import type { DataSourceEntry } from '@/api/template-records'
import { useLatest } from '@/composables/useLatest'
import { useLoad } from '@/composables/useLoad'
import { showToast } from '@/platform/dialogs'
import { getEditorDataSources, setEditorDataSources } from '../editorDataSources'
import { markDeletedDataSources, selectionSignature } from '../utils/deletedSources'
import { presetDataSourcesFromCatalogue } from '../utils/promptSources'
import { isDefaultSource, resolveCatalogue, type CatalogueGroup } from './catalogue'
import { displayRows, withoutRow, withPresets, type DataSourceDisplayRow } from './chosenList'

const fetchers = {
  preview: previewResourceFile,
  resourceFiles: getValidResourceFilesByIds,
  personalFiles: checkPersonalKnowledgeFiles,
}

/** The chosen list of one prompt editor. Every change is stored for that editor at once. */
export function useDataSourceSelection() {
  const params = reactive({ editorId: '', sceneCode: '', readonlyMode: false })
  const dataSourceList = computed(() => getEditorDataSources(params.editorId))
  const updateDataSourceList = (list: DataSourceEntry[]) => setEditorDataSources(params.editorId, list)

  /** Kept out of the loader, whose data is deeply reactive: a source may have a thousand items. */
  const catalogTree = shallowRef<CatalogueGroup[]>([])
  const catalogue = useLoad(
    async () => {
      const { data } = await fetchSceneDataSources(params.sceneCode)
      // The list is read after the response, so the catalogue is resolved against what is chosen
      // at that moment, including items the options may lack.
      catalogTree.value = await resolveCatalogue(data, dataSourceList.value)
      // The loader's data is just the presets; the catalogue itself goes to `catalogTree`.
      return presetDataSourcesFromCatalogue(data)
    },
    {
      fallbackError: '获取数据源失败',
      // In read-only mode the condition ends before the store is written, so viewing a prompt adds
      // no presets to it.
      onFirstLoaded: presets =>
        params.readonlyMode || updateDataSourceList(withPresets(dataSourceList.value, presets)),
    },
  )
  // The old groups are cleared first, so they are not on show while another scene loads or after
  // it fails. Without a scene code the tree stays empty and nothing is requested.
  async function fetchCatalogData() {
    catalogTree.value = []
    if (params.sceneCode && !(await catalogue.load()) && catalogue.error)
      showToast({ title: catalogue.error, unlessOnPage: true })
  }

  /** The outcome of the newest check, by row. */
  const deletedMarks = shallowRef(new Map<string, boolean>())
  const checks = useLatest()
  async function syncKnowledgeDeletedState() {
    // Must be taken before the await: an answer that arrives after a newer check has begun is then
    // ignored.
    const isLatest = checks.begin()
    const marked = await markDeletedDataSources(dataSourceList.value, fetchers)
    if (isLatest()) deletedMarks.value = new Map(displayRows(marked).map(row => [row.sourceKey, row.deleted]))
  }
  // Watching a string instead of the list avoids requests when the list is replaced by one with
  // the same selection. The watcher is not immediate, so the first check follows the first change.
  watch(() => selectionSignature(dataSourceList.value), syncKnowledgeDeletedState)

  // A row that the newest check did not cover keeps its own mark.
  const rows = computed(() =>
    displayRows(dataSourceList.value).map(row => ({
      ...row,
      deleted: deletedMarks.value.get(row.sourceKey) ?? row.deleted,
    })),
  )

  function handleDeleteItem(row: DataSourceDisplayRow) {
    const defaults = catalogTree.value.flatMap(({ sources }) => sources).filter(isDefaultSource)
    const defaultSourceCodes = defaults.map(({ sourceCode }) => sourceCode)
    updateDataSourceList(withoutRow(dataSourceList.value, row, defaultSourceCodes))
  }

  return {
    params,
    dataSourceList,
    rows,
    catalogue,
    catalogTree,
    fetchCatalogData,
    updateDataSourceList,
    handleDeleteItem,
  }
}
