import { computed, ref, shallowRef, watch } from 'vue'
import {
  editCardInfoDetail,
  getCardInfoList,
  initCardConfig,
  type DataCard,
  type OrgNode,
} from '@/api/vureDir'
import { useCardBoard } from '@/composables/useCardBoard'
import { useLoad } from '@/composables/useLoad'
import { showToast } from '@/platform/dialogs'
import { reportError } from '@/platform/log'
import { openPage, pageUrl } from '@/platform/pages'
import { dataOf } from '@/qv-base/http/dataOf'
import { dataCardSaves } from '@/services/cardSaves'
import {
  getOrgSelection,
  getWhyNotBuyConfig,
  setOrgSelection,
  setWhyNotBuyConfig,
  type OrgSelection,
} from '@/services/vureDirStorage'
import { sameId } from '@/utils/ids'
import { analyticsEvents } from '@/utils/qt-analytics'
import { currentSelection, noProjects } from '../utils/defaults'
import { collectOrgNodesByType, flattenOrgTree, handleOrgData, PROJECT } from '../utils/orgTree'
import { rowsOf } from '../utils/rows'
import { useEstateTree } from '../utils/useEstateTree'
import { usePeriod } from '../utils/usePeriod'
import type { BoardCard, CardReload } from './card'
import { isShown, loadCard } from './loaders'

export const tabLists = [
  { value: 'all', label: '全部', event: 'clickTabAll' },
  { value: 'manager', label: '管理', event: 'clickTabManage' },
  { value: 'customer', label: '客户', event: 'clickTabCus' },
]

const withoutData = ({ resData: _, failed: __, ...card }: BoardCard): DataCard => card

/** The board's state: organisation, period, card groups and their loading. */
export function useDataCards() {
  const org = shallowRef(getOrgSelection())
  const period = usePeriod(cardTemplate)
  const { loadTree } = useEstateTree()
  const scope = computed(() => ({ org: org.value, ...period.range }))
  const tabIndex = ref('all')
  let allCards: BoardCard[] = []
  /** The scope that each set of totals was loaded for; those of an earlier one are not reused. */
  const scopeOfTotals = new WeakMap<object, unknown>()

  const { cardList, show, stop, update, reload } = useCardBoard<BoardCard, CardReload>({
    shouldLoad: isShown,
    async load(card, options) {
      const loadedFor = scope.value
      const kept = card.resData?.config
      const totals = options?.reuse && scopeOfTotals.get(kept) === loadedFor ? kept : undefined
      const loaded = await loadCard(card, loadedFor, totals)
      if (loaded.resData?.config) scopeOfTotals.set(loaded.resData.config, loadedFor)
      return loaded
    },
  })

  /** Removes the figures of the previous period or organisation. */
  function dropFigures() {
    stop()
    allCards = allCards.map(withoutData)
    cardList.value.forEach((_, index) => update(index, { resData: undefined, failed: undefined }))
  }
  watch(scope, dropFigures, { flush: 'sync' })

  const showGroup = () =>
    show(allCards.filter(card => tabIndex.value === 'all' || card.classifyType === tabIndex.value))

  /** A detail page that found no projects has stored an empty choice. */
  const hasChoice = () => org.value.selectedOrgs && org.value.endOrg?.length

  async function chooseWholeTree() {
    const selection = handleOrgData(flattenOrgTree(await loadTree()))
    if (hasChoice() || !selection.topOrg.length) return
    setOrgSelection((org.value = selection))
    setWhyNotBuyConfig(selection.endOrg[0])
  }

  /** The why-not-buy card has a project of its own, which may no longer be the user's. */
  function updateOwnProject([root]: OrgNode[], [first]: OrgNode[]) {
    const { id } = getWhyNotBuyConfig()
    const isThere = collectOrgNodesByType(root, PROJECT).some(project => sameId(project.id, id))
    if (id == null || isThere || !first) return
    setWhyNotBuyConfig(first)
    // The card compares its project with the stored one, and loads again.
    update(
      cardList.value.findIndex(({ type }) => type === 'why_not_buy'),
      {},
    )
  }

  /** Reads the stored choice against today's tree. The cards start meanwhile, as it has rarely changed. */
  async function updateChoice() {
    const stored = org.value
    try {
      const roots = await loadTree(true)
      const selection = currentSelection(roots, stored)
      updateOwnProject(roots, selection.endOrg)
      const isSame = JSON.stringify(selection) === JSON.stringify(stored)
      if (isSame || org.value !== stored || !selection.topOrg.length) return
      setOrgSelection((org.value = selection))
      show()
    } catch (error) {
      reportError('estate tree', error)
    }
  }

  const list = useLoad(
    async () => {
      if (hasChoice()) void updateChoice()
      else await chooseWholeTree()
      if (!hasChoice()) throw noProjects
      await initCardConfig()
      const withSettings = dataCardSaves.begin()
      const cards = rowsOf(dataOf(await getCardInfoList()))
      return cards.map(card => withSettings(card.id, card)).sort((a, b) => a.rank - b.rank)
    },
    {
      onLoaded(cards) {
        allCards = cards
        showGroup()
      },
    },
  )

  async function cardTemplate() {
    // Without a new list the cards stay, but their figures must follow the period on show.
    if (!(await list.refresh()) && list.error) show()
  }
  dataCardSaves.onBoardEdited(cardTemplate)

  function tabClick({ value, event }: (typeof tabLists)[number]) {
    allCards = allCards.map(card => cardList.value.find(({ id }) => id === card.id) ?? card)
    tabIndex.value = value
    showGroup()
    analyticsEvents.VureDir[event]()
  }

  function changeOrgConfirm(selection: OrgSelection) {
    setOrgSelection((org.value = selection))
    show()
    analyticsEvents.VureDir.submitOrg()
  }

  /** The server takes whole cards. An earlier save may change this one before its turn comes, so it is read then. */
  const saveCard = (card: BoardCard, changes: Partial<DataCard>) =>
    dataCardSaves.save(card.id, changes, () => {
      const newest = [...cardList.value, ...allCards].find(({ id }) => id === card.id) ?? card
      return editCardInfoDetail({ ...withoutData(newest), ...changes })
    })

  function cardClick(index: number, options: CardReload = {}) {
    const { configData, reuse } = options
    const config = reuse && cardList.value[index].resData?.config
    // The old rows belong to another tab or setting, so a placeholder takes their place.
    update(index, {
      resData: config ? { config } : undefined,
      failed: undefined,
      ...(configData && { configData }),
    })
    if (configData) void saveCard(cardList.value[index], { configData })
    return reload(index, options)
  }

  /** Ids of the cards whose removal is under way. */
  const removing = new Set<DataCard['id']>()

  async function cardInfoRemove(card: BoardCard) {
    analyticsEvents.VureDir.removeCard(card.name)
    removing.add(card.id)
    try {
      const { error } = await saveCard(card, { hasHide: 0 })
      if (!error) {
        // The card must be gone even if the list fails to load again, and from the other tabs too.
        allCards = allCards.map(one => (one.id === card.id ? { ...one, hasHide: 0 } : one))
        const index = cardList.value.findIndex(({ id }) => id === card.id)
        update(index, { hasHide: 0 })
      }
    } finally {
      removing.delete(card.id)
    }
    await cardTemplate()
  }

  function clickPopItem(action: 'remove' | 'edit', index: number) {
    if (action === 'edit') {
      analyticsEvents.VureDir.editDashboard()
      return openEditor()
    }
    const card = cardList.value[index]
    if (removing.has(card.id)) return
    const left = cardList.value.filter(one => isShown(one) && !removing.has(one.id))
    if (left.length === 1) return showToast('至少保留一个卡片')
    return cardInfoRemove(card)
  }

  const openEditor = () => openPage(pageUrl('/qvapp-vuredir/cardIndex/sortCard', { id: tabIndex.value }))

  return {
    org,
    loadTree,
    period,
    tabIndex,
    list,
    cardList,
    cardTemplate,
    tabClick,
    changeOrgConfirm,
    cardClick,
    clickPopItem,
    openEditor,
  }
}
