import { computed, reactive, ref, toRef } from 'vue'
import { getCardFields, saveCardFields, type CardFieldConfig } from '@/api/customerApi'
import { popupCloser } from '@/composables/popupCloser'
import { movedRow, type SortMove } from '@/composables/useSortable'
import { useLatest } from '@/composables/useLatest'
import { useSubmit } from '@/composables/useSubmit'
import { showToast } from '@/platform/dialogs'
import { reportError } from '@/platform/log'
import { deepClone } from '@/utils/deepClone'
import { analyticsEvents } from '@/utils/qt-analytics'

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

  let loaded: Promise<void> | undefined
  let isKnown = false
  /** Without an answer the cards keep their fields. */
  const getCard = () => (loaded = load())
  const cardsReady = () => loaded ?? getCard()
  const latest = useLatest()
  async function load() {
    const isLatest = latest.begin()
    try {
      const { data } = await getCardFields()
      if (!isLatest()) return
      if (Array.isArray(data)) cardConfigList.value = data
      isKnown = true
    } catch (error) {
      reportError('card fields', error)
    }
  }

  async function openCardFieldPopup() {
    analyticsEvents.CustomerList.clickCardEdit()
    // An empty popup would say that all fields are shown.
    if (!isKnown) await loaded
    if (!isKnown) await getCard()
    if (!isKnown) return
    cardFieldPopup.visible = true
    // The fields of a save under way are newer than the configuration.
    if (busy.value) return
    const fields = deepClone(cardConfigList.value)
    cardFieldPopup.showList = fields.filter(({ show }) => show)
    cardFieldPopup.hideList = fields.filter(({ show }) => !show)
    cardFieldChanged.value = false
  }

  function toggleCardField({ index, actionType }: { index: number; actionType: 'hide' | 'show' }) {
    const { showList, hideList } = cardFieldPopup
    const isShowing = actionType === 'show'
    if (isShowing && showList.length >= cardFieldLimit)
      return showToast(`为保证客户列表页显示效果，最多支持在卡片上显示${cardFieldLimit}个字段`)
    const [field] = (isShowing ? hideList : showList).splice(index, 1)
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

  /** The popup stays open until its fields are stored. Resolves to whether this has closed it. */
  const { submit: saveCardFieldConfig, busy } = useSubmit(async () => {
    const close = popupCloser(toRef(cardFieldPopup, 'visible'))
    if (cardFieldChanged.value) {
      const fields = [...cardFieldPopup.showList, ...cardFieldPopup.hideList]
      cardFieldChanged.value = false
      try {
        await saveCardFields(fields)
      } catch (error) {
        cardFieldChanged.value = true
        throw error
      }
      // A response that is still on its way may be older.
      latest.invalidate()
      cardConfigList.value = deepClone(fields)
    }
    saved()
    const isOpen = cardFieldPopup.visible
    // Fields that were moved during the request are not stored yet.
    if (!cardFieldChanged.value) close()
    return isOpen && !cardFieldPopup.visible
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
