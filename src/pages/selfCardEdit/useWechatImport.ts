import { useTimeoutFn } from '@vueuse/core'
import { showToast } from '@/platform/dialogs'
import { reportError } from '@/platform/log'
import { onPageShow, onPageUnload } from '@/platform/pages'
import { listOf } from '@/qv-base/http/dataOf'
import { getBusinessCard, getCardFiles, type BusinessCard, type CardFile } from '../selfCard/cardApi'
import { fileKey, uniqueFiles } from '../selfCard/materials/cardFiles'
import { allFileGroups, documentFileGroups } from '../selfCard/materials/selfCardEditMaterials'
import { listFor, type CardForm } from './cardForm'

const mostPolls = 15

/**
 * Waits for the files that the mini program sends to the card. Only files that the service has not listed
 * before are taken, so one that the user has deleted here stays deleted.
 */
export function useWechatImport(getForm: () => CardForm | undefined) {
  const seen = new Set<string>()
  let isAwaited = false
  /** New materials may come late from an import, one by one. */
  let hasImported = false
  let polls = 0
  let isClosed = false
  onPageUnload(() => void (isClosed = true))

  function takeNew(list: string, files?: CardFile[] | null) {
    const news = uniqueFiles(listOf(files)).filter(file => !seen.has(list + fileKey(file)))
    for (const file of news) seen.add(list + fileKey(file))
    return news
  }
  const newsOf = (card: BusinessCard) => [
    takeNew('material', card.projectMaterialFiles),
    takeNew('ai', card.aiQaKnowledgeBases ?? card.cardFiles),
  ]

  /** Returns the number of new materials. */
  function takeOver(form: CardForm, card: BusinessCard) {
    const [materials, aiFiles] = newsOf(card)
    const newMaterials = listFor(materials, allFileGroups).length
    const supported = newMaterials + listFor(aiFiles, documentFileGroups).length
    form.projectMaterialFiles = listFor([...form.projectMaterialFiles, ...materials], allFileGroups)
    // A material's `id` names its row in the material list, so the copy is saved as a new row.
    const copies = (hasImported ? materials : []).map(file => ({ ...file, id: 0 }))
    form.aiQaKnowledgeBases = listFor([...form.aiQaKnowledgeBases, ...aiFiles, ...copies], documentFileGroups)
    const arrived = materials.length + aiFiles.length
    if (arrived > supported) showToast(`已过滤${arrived - supported}个格式不支持的文件`)
    return newMaterials
  }

  async function poll() {
    const form = getForm()
    if (!form) return
    const answer = await getCardFiles(form.cardId, polls ? { isShowToast: 'none' } : undefined).catch(
      thrown => reportError('card files', thrown),
    )
    const hasNews = answer && takeOver(form, answer.data ?? {}) > 0
    if (!hasNews && ++polls <= mostPolls && !isClosed) timer.start()
  }
  /** Before a save, which stores the whole lists: without this it would delete what has come in since. */
  async function catchUp(form: CardForm) {
    const answer = await getCardFiles(form.cardId, { isShowToast: 'none' }).catch(thrown => {
      reportError('card files', thrown)
      return getBusinessCard(form.cardId)
    })
    takeOver(form, answer.data ?? {})
    // The save may succeed without an answer: its own files are not news for the next one.
    newsOf(form)
  }
  const timer = useTimeoutFn(poll, 2000, { immediate: false })

  function startPolling() {
    timer.stop()
    polls = 0
    hasImported = true
    void poll()
  }
  // The user may stay in the chat app for longer than one round of polls, or send more files.
  onPageShow(() => {
    if (isAwaited) startPolling()
    isAwaited = false
  })
  return {
    remember: newsOf,
    catchUp,
    onOpenWechat: () => void (isAwaited = true),
    onWechatOpened: startPolling,
  }
}
