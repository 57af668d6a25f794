/*
 * Holds the state of a card board: reads its template, splits it into tabs, shows one of them and
 * loads figures for the current filter. The chosen tab's list goes to `useCardBoard`, which uses
 * `loadCard` for the cards that can load. Changed card settings appear at once and reach the
 * server through `quantumCardSaves`, which also lays them over later template reads. Nothing here
 * watches the filter, so the caller starts the board with `cardTemplate` and calls it again after
 * a filter change.
 */
import { ref, shallowRef, type Ref } from 'vue'
import { useCardBoard } from '@/composables/useCardBoard'
import { useLatest } from '@/composables/useLatest'
import { useReread } from '@/composables/useReread'
import { ask } from '@/platform/dialogs'
import { reportError } from '@/platform/log'
import { openPage, pageUrl } from '@/platform/pages'
import { listOf } from '@/qv-base/http/dataOf'
import { quantumCardSaves } from '@/services/cardSaves'
import type { QuantumTempCondition } from '@/services/quantumStorage'
import { sameId } from '@/utils/ids'
import { quantumApi } from '../api/quantumApi'
import { dateTypeWords } from '../utils/condition'
import { buildRequestCustomerParam } from './boardFilter'
import type { BoardCard, BoardCardGroup, BoardCardRequest, CardAction, CardPatch } from './card'
import { isLoadable, loadCard } from './loaders'
import { getAuthForm } from './useBoardFilter'

/**
 * Merged into a card to blank it. With `resData` gone, a load without a patch no longer knows the
 * tab that was on show.
 */
const unloaded = { resData: null, loadFailed: false }

/**
 * Puts a tab with the cards of all groups in front of the groups' own tabs. Without groups that
 * tab remains, empty, so there is a first tab to fall back on.
 */
function tabsOf(groups?: BoardCardGroup[] | null, newest = (card: BoardCard) => card): BoardCardGroup[] {
  const own = listOf(groups).map(group => ({
    ...group,
    cardInfoList: listOf(group.cardInfoList).map(newest),
  }))
  return [{ groupId: 'all', name: '全部', cardInfoList: own.flatMap(group => group.cardInfoList) }, ...own]
}

/** The board's template, its tabs and the cards of the shown tab. */
export function useBoardCards(templateId: string, filter: Ref<QuantumTempCondition>) {
  const tabLists = shallowRef(tabsOf())
  const tabIndex = ref('all')
  const status = ref<'loading' | 'failed' | 'ready'>('loading')
  // One object for the board's lifetime, so what a loader learns survives template reads and
  // filter changes.
  const memory = { marketingAuth: 0 }
  const { begin } = useLatest()
  const board = useCardBoard<BoardCard, CardPatch>({
    shouldLoad: isLoadable,
    // The request is built when the load starts, so it uses the filter and the card's settings as
    // they are at that moment.
    load: (card, patch) => loadCard(card, requestOf(card), memory, patch),
  })

  function requestOf({ config }: BoardCard): BoardCardRequest {
    const { tenantId, estateId } = getAuthForm()
    const { ptabIndex, ptimeType, pdate } = filter.value
    return {
      dateType: dateTypeWords[ptabIndex],
      timeType: ptimeType,
      tenantId,
      estateId,
      config,
      startTime: pdate[0],
      endTime: pdate[1],
      customerParam: buildRequestCustomerParam(filter.value),
    }
  }

  /** Changes matching cards in every tab, since each tab has its own records. */
  function updateAll(matches: (card: BoardCard) => boolean, fields: Partial<BoardCard>) {
    for (const { cardInfoList } of tabLists.value)
      cardInfoList.forEach((card, index) => {
        if (!matches(card)) return
        // The list on show is recognised by identity and changed through `board`. Hidden lists are
        // written in place, which a shallow ref does not notice; the change appears when `showTab`
        // hands that list over.
        if (cardInfoList === board.cardList.value) board.update(index, fields)
        else cardInfoList[index] = { ...card, ...fields }
      })
  }

  function showTab(groupId: string) {
    // A tab that the template no longer has gives way to the first, and `tabIndex` takes the id of
    // the tab really shown.
    const tab = tabLists.value.find(one => sameId(one.groupId, groupId)) ?? tabLists.value[0]
    tabIndex.value = tab.groupId
    board.show(tab.cardInfoList)
  }

  function cardTemplate() {
    // The figures on show belong to the previous filter.
    board.stop()
    updateAll(() => true, unloaded)
    status.value = 'loading'
    return readTemplate()
  }
  /** Returns false when the cards on show had to stay. */
  async function readTemplate() {
    // Both begin before the request goes out, since they have to cover the time it is under way:
    // one notices a newer read, the other brings in card settings not yet in the answer.
    const isLatest = begin()
    const withSettings = quantumCardSaves.begin()
    const answer = await quantumApi
      .cardTemplate({ templateId })
      .catch(error => reportError('card template', error))
    if (!isLatest()) return
    // A failed quiet read leaves a ready board as it is. `cardTemplate` has set `loading` before,
    // so its failure goes on to `failed`.
    if (!answer && status.value === 'ready') return false
    status.value = answer ? 'ready' : 'failed'
    // Must be read before `showTab` replaces the list. It holds the tab on show, so cards outside
    // that tab start without figures.
    const known = board.cardList.value
    tabLists.value = tabsOf(answer?.data?.cardGroupVOList, one => {
      const card = withSettings(one.templateCardId, one)
      const old = known.find(({ templateCardId }) => sameId(templateCardId, card.templateCardId))
      // Its figures stay until the new ones are there.
      return old?.config === card.config ? { ...card, resData: old?.resData } : card
    })
    showTab(filter.value.tabIndex)
  }

  // A ready board is read again with its figures in place; one that failed or is still loading
  // starts over from a blank state.
  useReread(() => (status.value === 'ready' ? readTemplate() : cardTemplate()))

  // Handles both a change of settings and a change of tab inside a card. `patch.config` brings new
  // settings, the other patch fields go to the loader, and `reloadOnly` leaves out the save.
  function cardClick(type: string, index: number, reloadOnly: boolean, patch: CardPatch = {}) {
    const card = board.cardList.value[index]
    const { templateCardId } = card
    const config = patch.config ?? card.config
    const isTwin = (one: BoardCard) => sameId(one.templateCardId, templateCardId)
    // New settings make the old figures wrong wherever this card is listed, so its copies in the
    // other tabs are blanked too.
    if (config !== card.config) updateAll(isTwin, { config, ...unloaded })
    // A plain change of tab skips this and leaves the old figures in place when the reload starts.
    if (patch.config || patch.upList || card.loadFailed) board.update(index, { config, ...unloaded })
    // The save is not awaited, so the reload below starts at once with the new settings in its
    // request. A failed save is reported and does not undo the change on screen.
    if (!reloadOnly)
      quantumCardSaves
        .save(templateCardId, { config }, () => quantumApi.cardInfoSave({ templateCardId, config, type }))
        .catch(error => reportError('saving the card', error))
    void board.reload(index, patch)
    // A card that sits in two groups is listed twice under the first tab.
    if (config !== card.config)
      board.cardList.value.forEach((one, at) => at !== index && isTwin(one) && void board.reload(at, patch))
  }

  const openEditor = () =>
    openPage(pageUrl('/qvapp-quantum/dataMethod/myMethod', { isAdd: 0, id: templateId }))

  // Opens the editor, or removes the card after the user agrees. The template is read again only
  // after a confirmed removal, which also takes the card out of each tab that listed it.
  async function clickPopItem(action: CardAction, index: number) {
    if (action === 'edit') return void openEditor()
    const { templateCardId, name } = board.cardList.value[index]
    const isRemoved = await ask({
      title: `移除「${name}」？`,
      content: '之后可以在编辑看板中重新添加',
      confirmText: '移除',
      danger: true,
      // The removal goes through the same queue as the settings, so it cannot overtake a save that
      // is still to be sent.
      onConfirm: () =>
        quantumCardSaves.save(templateCardId, {}, () => quantumApi.cardInfoRemove({ templateCardId })),
    })
    if (isRemoved) await cardTemplate()
  }

  return {
    cardList: board.cardList,
    tabLists,
    tabIndex,
    status,
    cardTemplate,
    showTab,
    cardClick,
    clickPopItem,
    openEditor,
  }
}
