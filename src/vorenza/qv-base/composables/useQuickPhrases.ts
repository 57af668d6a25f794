import { computed, ref } from 'vue'
import { useLatest } from '@/composables/useLatest'
import { showToast } from '@/platform/dialogs'
import { reportError } from '@/platform/log'
import { failureText } from '@/qv-base/http/failure'
import { createdOnce } from '@/qv-base/http/createdOnce'
import { quickPhraseApi, type QuickPhraseRecord } from '../api/quickPhrase'

/** The user's saved phrases, and a working copy that may be in another order. `onChange` gets the saved list. */
export function useQuickPhrases(onChange?: (saved: QuickPhraseRecord[]) => void) {
  const saved = ref<QuickPhraseRecord[]>([])
  const items = ref<QuickPhraseRecord[]>([])
  const loading = ref(false)
  const isLoaded = ref(false)
  const isOrderChanged = computed(() => items.value.some(({ id }, index) => id !== saved.value[index]?.id))

  let changes = 0
  function apply(change: (phrases: QuickPhraseRecord[]) => QuickPhraseRecord[]) {
    changes++
    saved.value = change(saved.value)
    items.value = change(items.value)
    onChange?.([...saved.value])
  }

  async function attempt(failure: string, work: () => Promise<unknown>): Promise<boolean> {
    try {
      await work()
      return true
    } catch (error) {
      reportError(failure, error)
      showToast(failureText(error, failure))
      return false
    }
  }

  const discardOrder = () => void (items.value = [...saved.value])

  async function load() {
    if (loading.value) return
    loading.value = true
    await attempt('快捷用语加载失败', async () => {
      let before: number
      let phrases: QuickPhraseRecord[] | null
      // A response that was on its way during a change may lack it.
      do {
        before = changes
        phrases = (await quickPhraseApi.getQuickPhraseList()).data
      } while (before !== changes)
      isLoaded.value = true
      apply(() => phrases ?? [])
    })
    discardOrder()
    loading.value = false
  }

  const addOnce = createdOnce({
    send: quickPhraseApi.addQuickPhrase,
    list: () => ({ data: isLoaded.value ? saved.value : undefined, refresh: load }),
    isOwn: (phrase, content) => phrase.content === content,
  })
  const add = (content: string) =>
    attempt('新增快捷用语失败', async () => {
      const data = (await addOnce(content))?.data
      if (data) apply(phrases => [...phrases, data])
      else await load()
    })

  /** A phrase can be edited again while its save runs, and the newest text must arrive last. */
  let lastUpdate = Promise.resolve(true)
  const update = ({ id }: QuickPhraseRecord, content: string) =>
    (lastUpdate = lastUpdate.then(() =>
      attempt('修改快捷用语失败', async () => {
        await quickPhraseApi.updateQuickPhrase(id, content)
        apply(phrases => phrases.map(phrase => (phrase.id === id ? { id, content } : phrase)))
      }),
    ))

  const remove = ({ id }: QuickPhraseRecord) =>
    attempt('删除快捷用语失败', async () => {
      await quickPhraseApi.deleteQuickPhrase(id)
      apply(phrases => phrases.filter(phrase => phrase.id !== id))
    })

  function reorder({ fromIndex, toIndex }: { fromIndex: number; toIndex: number }) {
    const moved = [...items.value]
    moved.splice(toIndex, 0, ...moved.splice(fromIndex, 1))
    items.value = moved
  }

  const orders = useLatest()
  let lastOrder = Promise.resolve(true)
  /** Sends one order after the other, so that the newest one stays, also when the one before it fails. */
  function saveOrder(): Promise<boolean> {
    const isLatest = orders.begin()
    const order = items.value.map(({ id }) => id)
    // Phrases may be added, changed or removed meanwhile.
    const placeOf = ({ id }: QuickPhraseRecord) => (order.includes(id) ? order.indexOf(id) : order.length)
    const inOrder = (phrases: QuickPhraseRecord[]) =>
      [...phrases].sort((one, other) => placeOf(one) - placeOf(other))
    return (lastOrder = lastOrder.then(async () => {
      const ids = inOrder(saved.value).map(({ id }) => id)
      if (!ids.length) return true
      const isSaved = await attempt('快捷用语排序保存失败', () => quickPhraseApi.sortQuickPhrase(ids))
      if (!isLatest()) return isSaved
      if (!isSaved) await load()
      else {
        // An order that the user has dragged since then stays.
        const dragged = isOrderChanged.value && items.value
        apply(inOrder)
        if (dragged) items.value = dragged
      }
      return isSaved
    }))
  }

  return {
    items,
    loading,
    isLoaded,
    isOrderChanged,
    load,
    add,
    update,
    remove,
    reorder,
    saveOrder,
    discardOrder,
  }
}

export type QuickPhrases = ReturnType<typeof useQuickPhrases>
