/*
 * Loads the configuration of the customer cards, lets a popup edit a copy of it and stores the
 * result. Opening the popup splits a clone into shown and hidden fields, and moves and sorting
 * touch just these two lists. A changed choice is sent as one list and then announced by an event.
 * The configuration itself is replaced in the event's handler, in the instance that saved as in
 * any other that is mounted.
 */
import { computed, reactive, ref, toRef } from 'vue'
import { getCardFields, saveCardFields, type CardFieldConfig } from '@/api/customerApi'
import { movedRow, type SortMove } from '@/composables/useSortable'
import { useLatest } from '@/composables/useLatest'
import { useReread } from '@/composables/useReread'
import { useSave } from '@/composables/useSave'
import { showToast } from '@/platform/dialogs'
import { events, useEvent } from '@/platform/events'
import { reportError } from '@/platform/log'
import { deepClone } from '@/utils/deepClone'
import { analyticsEvents } from '@/utils/qt-analytics'

declare module '@/platform/events' {
  interface Events {
    /**
     * The whole list as stored, with the shown fields before the hidden ones.
     */
    cardFieldsSaved: CardFieldConfig[]
  }
}
export const cardFieldLimit = 12

/** Every card has these. */
const fixedFields = ['name', 'phone', 'cus_name']
export const isFixedItem = ({ cardValue }: CardFieldConfig) => fixedFields.includes(cardValue)

/** The fields that the user's cards show, and the copy that is being edited. `saved` runs after each save. */
export function useCardFields(saved: () => unknown) {
  const cardConfigList = ref<CardFieldConfig[]>([])
  const cardFieldPopup = reactive({
    visible: false,
    showList: [] as CardFieldConfig[],
    hideList: [] as CardFieldConfig[],
  })
  const cardFieldChanged = ref(false)
  const cardDescribe = computed(
    () => cardConfigList.value.find(({ cardValue }) => cardValue === 'describe')?.cardName ?? '',
  )

  // The load that getCard began last. It resolves to false on failure instead of rejecting, so
  // waiting for it needs no catch.
  let loaded: Promise<unknown> | undefined
  // Tells a configuration that is really empty from one that has not been read; a failed load
  // leaves it as it was.
  let isKnown = false
  /** Without an answer the cards keep their fields. */
  const getCard = () => (loaded = load())
  const cardsReady = () => loaded ?? getCard()
  const latest = useLatest()
  /** On their way to the server, and newer than the configuration. */
  let sent: CardFieldConfig[] | undefined
  async function load() {
    const isLatest = latest.begin()
    try {
      const { data } = await getCardFields()
      // An answer overtaken by a newer load or by a save is dropped.
      if (!isLatest()) return
      if (Array.isArray(data)) cardConfigList.value = data
      isKnown = true
    } catch (error) {
      reportError('card fields', error)
      return false
    }
  }
  // Before the first success there is nothing to refresh; getCard and the popup see to that load.
  useReread(() => (isKnown ? load() : undefined))

  async function openCardFieldPopup() {
    analyticsEvents.CustomerList.clickCardEdit()
    // An empty popup would say that all fields are shown.
    if (!isKnown) await loaded
    // The load that was waited for has failed or was never begun, so opening makes one attempt of
    // its own.
    if (!isKnown) await getCard()
    if (!isKnown) return
    cardFieldPopup.visible = true
    // While a save is on its way, the popup shows the choice being sent, not the configuration it
    // replaces. The clone keeps edits out of both.
    const fields = deepClone(sent ?? cardConfigList.value)
    cardFieldPopup.showList = fields.filter(({ show }) => show)
    cardFieldPopup.hideList = fields.filter(({ show }) => !show)
    cardFieldChanged.value = false
  }

  // The index counts in the list that the field leaves: the hidden one for 'show', the shown one
  // for 'hide'.
  function toggleCardField({ index, actionType }: { index: number; actionType: 'hide' | 'show' }) {
    const { showList, hideList } = cardFieldPopup
    const isShowing = actionType === 'show'
    if (isShowing && showList.length >= cardFieldLimit)
      return showToast(`为保证客户列表页显示效果，最多支持在卡片上显示${cardFieldLimit}个字段`)
    const [field] = (isShowing ? hideList : showList).splice(index, 1)
    // An index past the end removes nothing, and the choice then counts as unchanged.
    if (!field) return
    const moved = { ...field, show: isShowing, customize: true }
    if (!isShowing) hideList.unshift(moved)
    else if (moved.cardValue === 'describe') showList.push(moved)
    else showList.unshift(moved)
    cardFieldChanged.value = true
  }

  function sortCardFields(move: SortMove) {
    cardFieldPopup.showList = movedRow(cardFieldPopup.showList, move)
    cardFieldChanged.value = true
  }

  const { save: saveCardFieldConfig, busy } = useSave(
    async () => {
      if (cardFieldChanged.value) {
        sent = [...cardFieldPopup.showList, ...cardFieldPopup.hideList]
        // `sent` is cleared as soon as the request settles, so the event needs a reference of its
        // own. If the request fails, no event follows and the popup's lists keep the choice.
        const fields = sent
        await saveCardFields(fields).finally(() => (sent = undefined))
        events.emit('cardFieldsSaved', fields)
      } else saved()
      return true
    },
    { visible: toRef(cardFieldPopup, 'visible') },
  )
  // The customer list may be open below a group, with the same fields on its cards.
  useEvent('cardFieldsSaved', fields => {
    // A response that is still on its way may be older.
    latest.invalidate()
    // One array goes to all listeners, so each takes its own copy.
    cardConfigList.value = deepClone(fields)
    saved()
  })

  return {
    cardConfigList,
    cardDescribe,
    cardFieldPopup,
    isSaving: busy,
    cardsReady,
    getCard,
    openCardFieldPopup,
    saveCardFieldConfig,
    sortCardFields,
    toggleCardField,
  }
}
