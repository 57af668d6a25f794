import { until } from '@vueuse/core'
import { computed, ref, shallowRef, watch } from 'vue'
import type { AiVoiceCustomerId, VorId } from '@/api/customerApi'
import { getDetailCardConfigs, type DetailCardCfg } from '@/api/detailCardApi'
import { getMemoDetail } from '@/api/memoApi'
import { useLatest } from '@/composables/useLatest'
import { useEvent } from '@/platform/events'
import { logNote, reportError } from '@/platform/log'
import { servicePrefixes } from '@/qv-base/http/servicePrefixes'
import { serviceGet } from '@/qv-base/http/serviceRequest'
import { getIndustryIdentifier } from '@/qv-base/utils/industry'
import { getAllMenu } from '@/qv-base/utils/store'
import { customerStorageKeys, getCachedDetailMenus } from '@/qvapp-customer/utils/storage'
import { scopedValue } from '@/services/scopedStorage'
import { getNLP } from '@/utils/cardPermission'
import { checkCardVisibility, visibleCards } from '../cardVisibility'
import { latestPermission } from '../permission'
import {
  applyToolbarPreferences,
  buildToolbarMenus,
  shownItems,
  type ToolbarArrangement,
  type ToolbarConfigItem,
} from './industry-toolbar'
import { ownMenus, type ToolbarMenu } from './menus'
import { navMenus } from './navMenus'

export interface ToolbarProps {
  customerId?: string
  aiVoiceId?: string
  thirdId?: string
  vorId?: VorId
  /** The start of a reception comes first on the bar; undefined until it is known. */
  visitorOrder?: boolean
  /** Whether there is a message to send to the customer. */
  sendSmsMenu?: boolean
  canInviteCollaborator?: boolean
  /** The page can do it; menus that nobody handles are left out. */
  knows?: (type: string) => boolean
}

const arrangement = scopedValue<ToolbarArrangement>(customerStorageKeys.detailToolbarMenus)

/** The bar keeps its menus when one of its own requests fails, and says nothing. */
const quiet = { isShowToast: 'none' } as const

async function fetchToolbarConfig(industryIdentifier: number | undefined) {
  const { error, data } = await serviceGet<ToolbarConfigItem[]>({
    prefix: servicePrefixes.CUSTOMER,
    url: '/cus-detail-toolbar-cfg/list',
    params: { industryIdentifier },
    ...quiet,
  })
  if (error) reportError('toolbar', error)
  return Array.isArray(data) ? shownItems(data) : []
}

const menuOfCard = ({ id, cardId, cardName, icon = '', dataUrl }: DetailCardCfg): ToolbarMenu => ({
  title: cardName,
  type: cardId || id,
  icon,
  bg: '#F0F5FF',
  color: '#4A88FF',
  id,
  url: dataUrl,
})

/** Which menus the toolbar has, in which order, and what the user makes of them. */
export function useToolbar(props: ToolbarProps, receptionPro: () => void) {
  const store = navMenus()
  const latest = useLatest()
  const menus = shallowRef<ToolbarMenu[]>(store.getNavMenus())
  const menusReady = ref(false)
  const permissionCodes = shallowRef<string[]>([])
  const hasSop = ref(false)
  const toolbarCfgItems = shallowRef<ToolbarConfigItem[]>([])
  const memoDot = ref<string | false>(false)
  const isConfigured = computed(() => toolbarCfgItems.value.length > 0)
  const isKnown = (type: string) => props.knows?.(type) ?? true

  async function cardMenus(cards: unknown): Promise<ToolbarMenu[]> {
    if (!Array.isArray(cards)) {
      logNote('toolbar is no list', cards)
      return []
    }
    const { vorId = '', customerId = '', thirdId = '' } = props
    const ids = { vorId, customerId: customerId as AiVoiceCustomerId, thirdId }
    return (await visibleCards(cards, ids, card => checkCardVisibility(card, ids, quiet))).map(menuOfCard)
  }

  async function fetchSources(industry: ReturnType<typeof getIndustryIdentifier>) {
    const [permission, cards] = await Promise.all([
      latestPermission(),
      getDetailCardConfigs({ scene: 'cus_detail_bottom', vorId: props.vorId }, quiet),
    ])
    const [items, dynamicMenus] = await Promise.all([fetchToolbarConfig(industry), cardMenus(cards.data)])
    return { permission, items, dynamicMenus }
  }
  /** Fetched once: a change of `sendSmsMenu` only rebuilds the menus. */
  let sources: ReturnType<typeof fetchSources> | undefined

  async function loadRealTimeMenus() {
    const isLatest = latest.begin()
    try {
      const industry = getIndustryIdentifier()
      const { permission, items, dynamicMenus } = await (sources ??= fetchSources(industry))
      if (!isLatest()) return
      permissionCodes.value = permission.codes
      hasSop.value = permission.hasSop === true
      toolbarCfgItems.value = items
      const list = await store.processNavMenus({
        // `menus` still holds the last customer's bar, whose extra menus may have moved others into the sheet.
        navMenus: getCachedDetailMenus().filter(({ type, isDynamic }) => isDynamic || isKnown(type)),
        permissionCodes: permission.codes,
        hasSop: hasSop.value && isKnown(ownMenus.sop.type),
        isNlpModel: getNLP(permission.codes),
        hasToolbarConfig: items.length > 0,
        dynamicMenus,
        sendSmsMenu: props.sendSmsMenu ?? false,
      })
      if (!isLatest()) return
      menus.value = items.length
        ? applyToolbarPreferences(buildToolbarMenus(items, list, industry), arrangement.get())
        : list
      if (hasSop.value && list.some(({ type }) => type === ownMenus.sop.type)) receptionPro()
    } catch (error) {
      reportError('rights or steps', error)
      sources = undefined
      if (isLatest() && !menus.value.length) menus.value = store.getNavMenus()
    }
    // The other buttons would move under the user's finger.
    if (!isConfigured.value) await until(() => props.visitorOrder).not.toBe(undefined, { timeout: 3000 })
    if (isLatest()) menusReady.value = true
  }

  async function fetchMemoRedDot() {
    if (!props.vorId) return
    const { error, data } = await getMemoDetail({ vorId: props.vorId }, quiet)
    if (error) return
    const { done = 0, reminderTime = '' } = data ?? {}
    memoDot.value = Number(done) === 0 && reminderTime
  }

  function withOwn(list: readonly ToolbarMenu[]) {
    const next = list.filter(({ type }) => type !== 'visitorOrder')
    const hasModule = getAllMenu<{ code?: string }>().some(({ code }) => code === 'APP_VRZ')
    if (!hasModule && !next.some(({ type }) => type === 'editCustomer')) next.unshift(ownMenus.editCustomer)
    if (props.visitorOrder) next.unshift(ownMenus.visitorOrder)
    const refused = new Set<string>()
    if (!hasSop.value) refused.add('reception-pro')
    if (props.canInviteCollaborator === false) refused.add('chooseCollaborator')
    if (!getNLP(permissionCodes.value)) refused.add('customerPainPoint')
    return next.filter(({ type }) => !refused.has(type))
  }

  /** What bar and sheet show. */
  const allowedMenus = computed(() =>
    (isConfigured.value ? menus.value : withOwn(menus.value)).map(menu =>
      menu.type === 'remark' ? { ...menu, dot: memoDot.value } : menu,
    ),
  )

  /** Keeps what the user has arranged. */
  function arrange(shown: readonly ToolbarMenu[], rest: readonly ToolbarMenu[]) {
    const offered = new Set(allowedMenus.value.map(({ type }) => type))
    const list = [
      ...shown.map(menu => ({ ...menu, hidden: false })),
      ...rest.map(menu => ({ ...menu, hidden: true })),
      // Menus that this customer doesn't offer are kept for the next one.
      ...menus.value.filter(({ type }) => !offered.has(type)),
    ]
      // The visitor order is added to the list each time, so a stored one would replace another menu.
      .filter(({ type }) => isConfigured.value || type !== ownMenus.visitorOrder.type)
      .map(({ dot: _, ...menu }) => menu)
    menus.value = list
    if (isConfigured.value) arrangement.set(list.map(({ type, hidden }) => ({ type, hidden })))
    else store.updateNavMenus(list)
  }

  watch(() => props.sendSmsMenu, loadRealTimeMenus, { immediate: true })
  void fetchMemoRedDot()
  useEvent('memoDone', fetchMemoRedDot)

  return { allowedMenus, menusReady, arrange }
}
