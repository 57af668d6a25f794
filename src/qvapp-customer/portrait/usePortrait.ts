import { computed, ref, shallowRef } from 'vue'
import { getConditionFields } from '@/api/customerGroupApi'
import { useLoad } from '@/composables/useLoad'
import { saveWithoutForm } from '@/composables/useSave'
import { showToast } from '@/platform/dialogs'
import { reportError } from '@/platform/log'
import { dataOf, listOf } from '@/qv-base/http/dataOf'
import { failureText } from '@/qv-base/http/failure'
import { getToken } from '@/qv-base/utils/store'
import {
  getCardOrder,
  getGraphList,
  getPortraitCache,
  getStaffOptions,
  getUnknownSwitch,
  saveCardOrder,
  saveUnknownSwitch,
  type PortraitCache,
  type PortraitGraphQuery,
} from './api'
import { generateFilterList, offeredGraphs, orderWithout, withoutOther } from './portraitRules'
import { useGraphCards, type PortraitCard } from './useGraphCards'

const staffFields = ['user_id', 'visit_sale', 'collaborator']

/** The set of customers behind a cache key, its filter summary and its cards. */
export function usePortrait() {
  const isOutSide = ref(false)
  const isExistUnknown = ref(false)
  const cacheData = shallowRef<PortraitCache>({})
  const filterList = ref<string[]>([])
  /** The summary has loaded or failed. */
  const isFilterSettled = ref(false)
  const groupName = computed(() => cacheData.value.title ?? '')
  const authForm = computed(() => {
    const { tenantId, estateId, currentUserId } = cacheData.value
    return { tenantId, estateId, currentUserId }
  })
  const query = computed((): PortraitGraphQuery => {
    const { groupId, tempCondition, ptimeType, pdate } = cacheData.value
    return {
      unknownSwitch: isExistUnknown.value,
      groupId,
      tempCondition: withoutOther(tempCondition),
      ptimeType,
      pdate,
      ...authForm.value,
    }
  })

  // The order is saved for the signed-in user; an outside viewer sees the sharer's.
  const readOrder = () =>
    getCardOrder({ groupId: cacheData.value.groupId, ...(isOutSide.value && authForm.value) })
  async function loadGraphs() {
    const [answer, order] = await Promise.all([getGraphList(query.value), readOrder()])
    const { limit, graphList } = dataOf(answer) ?? {}
    const { shareCurrentFieldCode } = cacheData.value
    return { limit, graphs: offeredGraphs(graphList ?? [], listOf(order.data), shareCurrentFieldCode) }
  }
  const cards = useGraphCards(() => query.value, loadGraphs)
  const { refresh } = cards

  async function fetchGroupConditions() {
    // The catalogue needs a session. Without one, or with an expired one, a shared portrait shows its own conditions.
    const answer = isOutSide.value && !getToken() ? undefined : await getConditionFields(authForm.value)
    if (!answer || answer.error) {
      if (!isOutSide.value) return
      const { filterList: shared, tempCondition } = cacheData.value
      filterList.value = shared?.length
        ? shared
        : generateFilterList(groupName.value, tempCondition?.conditions, [])
      return
    }
    const fields = answer.data?.conditions ?? []
    const ofStaff = fields.filter(({ filedCode }) => staffFields.includes(filedCode))
    const staff = ofStaff.length
      ? await getStaffOptions(authForm.value, isOutSide.value).catch(() => undefined)
      : undefined
    if (staff) for (const field of ofStaff) field.values = staff
    filterList.value = generateFilterList(groupName.value, query.value.tempCondition.conditions, fields)
  }

  const cache = useLoad(
    async (key: string): Promise<PortraitCache | undefined> => {
      if (!key) return undefined
      const readSwitch = () =>
        getUnknownSwitch().then(
          ({ data }) => (isExistUnknown.value = Boolean(data)),
          error => reportError('unknown switch', error),
        )
      const [{ data }] = await Promise.all([getPortraitCache(key), isOutSide.value || readSwitch()])
      return data?.cacheStr ? JSON.parse(data.cacheStr) : undefined
    },
    {
      onFirstLoaded(stored) {
        cacheData.value = stored
        void fetchGroupConditions().finally(() => (isFilterSettled.value = true))
        void refresh()
      },
    },
  )

  async function setExistUnknown(value: boolean) {
    if ((await saveUnknownSwitch(value)).error) return
    isExistUnknown.value = value
    await refresh()
  }

  async function hideCard({ graph }: PortraitCard) {
    const stored = await readOrder()
    if (stored.error) return showToast(failureText(stored.error, '移除失败，请稍后重试'))
    const shown = cards.graphListAll.value.map(card => card.graph)
    const graphs = orderWithout(graph, listOf(stored.data), shown)
    if (!(await saveCardOrder({ groupId: cacheData.value.groupId, graphs })).error) await refresh()
  }
  // In turn: each removal starts from the order that the last one has stored.
  let removing = Promise.resolve()
  const removeCard = (card: PortraitCard) =>
    saveWithoutForm(() => (removing = removing.then(() => hideCard(card))))

  return {
    cache,
    cacheData,
    isOutSide,
    isExistUnknown,
    groupName,
    authForm,
    query,
    filterList,
    isFilterSettled,
    cards,
    refresh,
    setExistUnknown: (value: boolean) => saveWithoutForm(() => setExistUnknown(value)),
    removeCard,
  }
}
export type Portrait = ReturnType<typeof usePortrait>
