import { computed, reactive, ref } from 'vue'
import { useSubmit } from '@/composables/useSubmit'
import { dial } from '@/platform/apps'
import { ask, showToast } from '@/platform/dialogs'
import { useEvent } from '@/platform/events'
import { reportError } from '@/platform/log'
import { openPage } from '@/platform/pages'
import { isOk } from '@/qv-base/http/http'
import { dialNumber } from '@/utils/phone'
import type { CardButton, CustomerAction } from '../components/customerActions/actions'
import * as steps from '../components/customerActions/actionSteps'
import * as links from '../components/customerActions/customerLinks'
import type { ActionResult } from '../components/customerActions/refreshRules'
import { useCardTags } from '../components/customerActions/useCardTags'
import { useClueConversion } from '../components/customerActions/useClueConversion'
import { crmApi } from '../util/api/crm'
import { customerCenterApi } from '../util/api/customerCenter'
import type { CustomerCard, CustomerTagGroup, Id } from '../util/api/records'
import { flattenTags } from '../util/customerTags'
import { vrzGlobalData } from '../util/globalData'
import { useMoveToPublicPool } from './useMoveToPublicPool'

export interface CustomerActionOptions extends steps.ActionManner {
  /** What a card's more-action menu offers. */
  offers(card: CustomerCard): CustomerAction[]
  /** The list shows clues, which may name the customer that they became. */
  isClueList?(): boolean
  /** A change succeeded here, or another page reported one. */
  onChange(result: ActionResult): unknown
}

export type CustomerActions = ReturnType<typeof useCustomerActions>
type Popup = 'more' | 'allocation' | 'exemption' | 'suggestion' | 'completion' | 'phones'

const heardChanges = [
  ['unionCustomerRefresh', 'joint'],
  ['clueEditRefresh', 'cluesEdit'],
  ['visitorFollowUpRefresh', 'followEdit'],
  ['clienteleEditRefresh', 'userEdit'],
  ['preSubscriptionRefresh', 'preSubscription'],
] as const

/** Every action on a customer or clue card. Render `<CustomerActionPopups :actions />` beside the cards. */
export function useCustomerActions(options: CustomerActionOptions) {
  /** The card that was last opened or acted on. */
  const chooseCardInfo = ref<CustomerCard>({})
  /** Opened while a step for another card was running. */
  let openedMeanwhile: CustomerCard | undefined
  const batch = ref<{ isClue: boolean }>()
  const shows = reactive<Partial<Record<Popup, boolean>>>({})
  const card = () => chooseCardInfo.value
  const targetIds = () => (batch.value ? [...vrzGlobalData.oppIds] : [card().oppId!])

  function report(action: ActionResult['action'], more?: ActionResult['data']) {
    const { oppId, cusId, estateClueId, estateId } = card()
    options.onChange({ action, data: { oppId, cusId, estateClueId, estateId, ...more } })
  }
  /** Reports an action that may have run on a batch. */
  function finish(action: ActionResult['action'], more?: ActionResult['data']) {
    vrzGlobalData.oppIds = []
    vrzGlobalData.clueIds = []
    report(action, { isBatch: !!batch.value, ...more })
  }

  useEvent('customerCluesDetailNewIndexRefreshHandle', ({ type }) => report(`detail:${type}`))
  for (const [event, action] of heardChanges) useEvent(event, ids => report(action, ids))

  const pool = useMoveToPublicPool(() => finish('guest'))
  const tags = useCardTags()
  const conversion = useClueConversion(() => report('cluesEdit', { isConverted: true }))
  const show = (popup: Popup) => () => (shows[popup] = true)
  const movePublic = () => pool.open(batch.value ? undefined : card())

  async function changeStage(cusStage: 0 | 2, title: string, content: string) {
    if (!(await ask({ title, content, danger: cusStage === 2 }))) return
    const isChanged = await steps.changePhaseUser(targetIds(), cusStage, options)
    if (isChanged) finish('stage')
    else if (options.reportsRefusedStage) finish('stage', { isRefused: true })
  }
  async function cancelExemption() {
    if (await steps.cancelOverdue(targetIds())) finish('exemption', { isExempt: false })
  }
  async function pin(request: typeof customerCenterApi.oppTopping) {
    await request({ oppId: card().oppId! })
    report('topping')
  }
  async function grab() {
    if (!(await ask({ title: '确定抢客？', content: '抢客后，该客户将由你跟进' }))) return
    if (await steps.robGuest(card().oppId!)) report('snatch')
  }
  async function addlmkh() {
    const { oppId, cusId, saleId, jointGroup } = card()
    const group = options.hasJointGroup
      ? jointGroup
      : (await customerCenterApi.getGroup({ oppId: oppId! })).data
    if (openedMeanwhile) return
    await links.openJointPage(card(), group, {
      saleId,
      ...(options.jointWithCusId && { cusId: cusId ?? '' }),
    })
  }

  const handlers: Record<CustomerAction, () => unknown> = {
    assign: () =>
      card().estateClueId || card().oppId ? (shows.allocation = true) : showToast('缺少客户ID，无法分配'),
    distribution: show('allocation'),
    call: show('phones'),
    grab,
    toPublicPool: movePublic,
    movePublic,
    yrgkc: movePublic,
    yrljx: () =>
      changeStage(
        2,
        '操作提示',
        batch.value ? steps.groupDustbinQuestion : steps.dustbinQuestionOf(card(), options),
      ),
    hfkh: () => changeStage(0, '确定恢复客户', '操作后客户将重新进入公客池'),
    szyq: show('exemption'),
    szmyq: show('exemption'),
    setOverdue: show('exemption'),
    qxyq: cancelExemption,
    qxmyq: cancelExemption,
    cancelOverdue: cancelExemption,
    pkjy: show('suggestion'),
    bqyh: show('completion'),
    zdkh: () => pin(customerCenterApi.oppTopping),
    qxzd: () => pin(customerCenterApi.cancelOppTopping),
    bq: () => tags.open(card().tagList, () => !openedMeanwhile),
    lmkh: addlmkh,
    customer: () => conversion.start(card()),
    aidc: () => links.openInOtherApp(card()),
    fqrc: () => links.startPreSubscription(card()),
    txgj: () => links.openFollowUp(card()),
    bjzl: () => links.openCustomerEdit(card()),
    editEnterprise: () => links.openCustomerEdit(card(), { editType: 'enterprise' }),
    xsbjzl: () => links.openClueEdit(card()),
  }

  // One step at a time: the card must not change under a running request.
  const { submit: perform, busy } = useSubmit(async (step: () => unknown) => {
    try {
      return await step()
    } finally {
      if (openedMeanwhile) chooseCardInfo.value = openedMeanwhile
      openedMeanwhile = undefined
    }
  })

  /** Runs a card's button or a menu item, on `info` or else on the card chosen last. */
  function run(id: CardButton, info = card()) {
    if (busy.value) return
    chooseCardInfo.value = info
    batch.value = undefined
    if (id === 'more') shows.more = true
    else return perform(() => handlers[id]())
  }

  function batchHandle(id: CustomerAction, ids: Iterable<Id>, isClue = false) {
    if (busy.value) return
    const chosen = [...ids]
    Object.assign(vrzGlobalData, { oppIds: isClue ? [] : chosen, clueIds: isClue ? chosen : [] })
    if (!chosen.length) return showToast('请选择操作卡片')
    batch.value = { isClue }
    return perform(() => handlers[id]())
  }

  /** Opens the detail page, and remembers the card because that page's change event names no customer. */
  function goDetail(info: CustomerCard, isClue = !!info.estateClueId, overdueType?: string) {
    if (busy.value) openedMeanwhile = info
    else chooseCardInfo.value = info
    return isClue ? links.openClueDetail(info) : openPage(links.customerDetailUrl(info, overdueType))
  }

  const answers = {
    allocated: () => finish('allocation'),
    call: (phone: string) => dial(dialNumber(phone)).catch(error => reportError('dial', error)),
    exempt: (reason: string) =>
      perform(async () => {
        await steps.setOverdue(targetIds(), reason)
        shows.exemption = false
        finish('exemption', { isExempt: true })
      }),
    suggest: (suggestionContent: string) =>
      perform(async () => {
        const { oppId } = card()
        if (!oppId) return showToast('缺少客户ID')
        await customerCenterApi.addFollowSuggestion({ oppId, suggestionContent })
        shows.suggestion = false
        report('pkjy')
      }),
    complete: (phone: string) =>
      perform(async () => {
        if (!(await steps.completePhone(card(), phone, options))) return
        shows.completion = false
        report('bqyh')
      }),
    saveTags: (tagList: CustomerTagGroup[]) =>
      perform(async () => {
        const request = crmApi.bindTag({ cusId: card().cusId!, tags: flattenTags(tagList) })
        const { tagLoadingText } = options
        if (!isOk((await (tagLoadingText ? steps.underLoading(request, tagLoadingText) : request)).code))
          return
        Object.assign(card(), { tagList, tags: flattenTags(tagList) })
        report('saveTag')
      }),
  }

  const actionIds = computed(() => options.offers(card()))
  const assignsClues = computed(() => {
    const { estateClueId, oppId } = card()
    return batch.value?.isClue ?? (!!estateClueId && (!oppId || !!options.isClueList?.()))
  })
  return reactive({
    chooseCardInfo,
    actionIds,
    assignsClues,
    batch,
    shows,
    busy,
    pool,
    tags,
    conversion,
    answers,
    run,
    batchHandle,
    goDetail,
  })
}
