/*
 * Holds the choices of the start page and turns them into the query for the generation page. The
 * form starts from the record that startQuery stored last time, while categories and knowledge
 * bases are loaded on request. A loaded list can correct a choice: a knowledge base that is no
 * longer offered is cleared from the form and from storage. Failures are reported and leave the
 * page usable with what it already has.
 */
import { reactive, ref } from 'vue'
import { showToast } from '@/platform/dialogs'
import { reportError } from '@/platform/log'
import { storage } from '@/platform/storage'
import { failureText } from '@/qv-base/http/failure'
import { getContentCategories, getKnowledgeBases, type NoteChoice } from './noteApi'
import { defaultIndustry } from './notes'

const cacheKey = 'qvapp-xhs-last-params'
const builtInCategories = ['楼盘种草', '户型解析', '区位配套', '购房攻略'].map(name => ({
  label: name,
  value: name,
}))

/**
 * Anything stored that isn't an object counts as no record, so callers can read its fields
 * directly.
 */
function readCache(): Record<string, any> | undefined {
  const stored = storage.get(cacheKey)
  return stored && typeof stored === 'object' ? stored : undefined
}

/**
 * An undefined record removes the entry. A storage failure is only reported, so that it can't keep
 * startQuery from returning its query.
 */
function writeCache(record: object | undefined) {
  try {
    if (record) storage.set(cacheKey, record)
    else storage.remove(cacheKey)
  } catch (error) {
    reportError('note options not stored', error)
  }
}

/** The form of the start page, filled from the last generation. */
export function useNoteOptions() {
  const last = readCache() ?? {}
  // The switches are compared with false, so they start on when nothing has been stored for them.
  const form = reactive({
    industry: String(last.industry || defaultIndustry),
    knowledgeId: String(last.knowledgeId ?? ''),
    knowledgeName: String(last.knowledgeName ?? ''),
    smartQuotes: last.smartQuotes !== false,
    myStyle: last.myStyle !== false,
    imageAssistant: last.imageAssistant !== false,
    hotKnowledge: last.hotKnowledge !== false,
  })
  const categories = ref<NoteChoice[]>(builtInCategories)
  const category = ref(builtInCategories[0].value)
  const knowledgeBases = ref<NoteChoice[]>([])
  let loading: Promise<void> | undefined

  async function loadCategories() {
    // Remembered before the request, to tell a choice made meanwhile from the initial value.
    const preset = category.value
    try {
      const loaded = await getContentCategories()
      // An empty answer leaves the built-in categories in place.
      if (!loaded.length) return
      categories.value = loaded
      // A category tapped during the request stays chosen.
      const isTapped = category.value !== preset && loaded.some(({ value }) => value === category.value)
      if (!isTapped) category.value = loaded[0].value
    } catch (error) {
      reportError('content categories', error)
    }
  }

  // The knowledge base is stored twice, as form fields and inside rawParams, and both have to be
  // emptied. Without a cached record nothing is created, because writeCache then gets undefined.
  function clearKnowledge() {
    const cached = readCache()
    const rawParams = { ...cached?.rawParams, knowBaseFileId: '', knowBaseFileName: '' }
    writeCache(cached && { ...cached, knowledgeId: '', knowledgeName: '', rawParams })
    form.knowledgeId = form.knowledgeName = ''
  }

  async function fetchKnowledgeBases() {
    knowledgeBases.value = await getKnowledgeBases()
    if (!form.knowledgeId) return
    // The list has the last word on a remembered choice: a renamed base updates the name in the
    // form, a vanished one is cleared.
    const chosen = knowledgeBases.value.find(({ value }) => value === form.knowledgeId)
    if (chosen) form.knowledgeName = chosen.label
    else clearKnowledge()
  }

  /** Resolves to the number of knowledge bases on offer. */
  async function loadKnowledgeBases({ quiet = false } = {}) {
    try {
      // Calls that overlap share one request. A filled list isn't requested again, but after a
      // failure or an empty answer the next call tries anew, because loading is reset either way.
      if (!knowledgeBases.value.length)
        await (loading ??= fetchKnowledgeBases().finally(() => (loading = undefined)))
      if (!knowledgeBases.value.length && !quiet) showToast('暂无可选知识库')
    } catch (error) {
      reportError('knowledge bases', error)
      if (!quiet) showToast(failureText(error, '知识库加载失败'))
    }
    return knowledgeBases.value.length
  }

  /** Remembers the form and returns the query of the generation page. */
  function startQuery() {
    // The texts are encoded here because the pairs are joined below without any encoding; an "&"
    // in a name would otherwise split the query. The switches become 1 or 0, the numbers that
    // generationParams reads.
    const rawParams = {
      streamMode: 'true',
      industry: encodeURIComponent(form.industry),
      knowBaseFileName: encodeURIComponent(form.knowledgeName),
      knowBaseFileId: encodeURIComponent(form.knowledgeId),
      contentType: encodeURIComponent(category.value),
      intelSentenceEable: Number(form.smartQuotes),
      lanStyleEnable: Number(form.myStyle),
      imageAssistant: Number(form.imageAssistant),
      hotKnowledge: Number(form.hotKnowledge),
    }
    // The category isn't part of the form, so the record holds it only as contentType in
    // rawParams, in encoded form.
    writeCache({ ...form, rawParams })
    return Object.entries(rawParams)
      .map(pair => pair.join('='))
      .join('&')
  }

  return {
    form,
    categories,
    category,
    knowledgeBases,
    loadCategories,
    loadKnowledgeBases,
    clearKnowledge,
    startQuery,
  }
}
