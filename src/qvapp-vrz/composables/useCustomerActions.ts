/*
 * Runs the actions of customer and clue cards, alone or on a batch, and reports each change
 * through `options.onChange`. A card's button goes through `run` and a selection through
 * `batchHandle`; both set the chosen card or batch and call `perform`, which freezes them as a
 * `Subject`, locks the customers and calls the handler. Handlers work on that subject and never on
 * the current choice, so a late answer is reported for the right customer. `latest` decides
 * separately whether such an answer may still open something. Changes made on other pages come in
 * as events and leave by the same `report`.
 */
import { computed, onScopeDispose, reactive, ref, shallowRef } from 'vue'
import { withReread } from '@/composables/useReread'
import { useEditor } from '@/composables/useSave'
import { ask, showToast } from '@/platform/dialogs'
import { useEvent } from '@/platform/events'
import { reportError } from '@/platform/log'
import { openPage } from '@/platform/pages'
import { isOk } from '@/qv-base/http/http'
import { callPhone } from '@/services/callPhone'
import type { CardButton, CustomerAction } from '../components/customerActions/actions'
import type { Allocated } from '../components/allocationPopup/useAllocation'
import * as steps from '../components/customerActions/actionSteps'
import * as links from '../components/customerActions/customerLinks'
import { type ActionResult, movesGroup } from '../components/customerActions/refreshRules'
import { useCardTags } from '../components/customerActions/useCardTags'
import { useClueConversion } from '../components/customerActions/useClueConversion'
import { crmApi } from '../util/api/crm'
import { customerCenterApi } from '../util/api/customerCenter'
import type { CustomerCard, CustomerTagGroup, Id } from '../util/api/records'
import { flattenTags } from '../util/customerTags'
import { vrzGlobalData } from '../util/globalData'
import { type Batch, useMoveToPublicPool } from './useMoveToPublicPool'

export interface CustomerActionOptions extends steps.ActionManner {
  /** What a card's more-action menu offers. */
  offers(card: CustomerCard): CustomerAction[]
  /** The list shows clues, which may name the customer that they became. */
  isClueList?(): boolean
  /** A change succeeded here, or another page reported one. */
  onChange(result: ActionResult): unknown
}

export type CustomerActions = ReturnType<typeof useCustomerActions>
type Popup = 'more' | 'allocation' | 'phones'

/** What an action is about, whatever the user opens while it runs. */
interface Subject {
  card: CustomerCard
  batch?: Batch
}

/**
 * Pairs of the event to listen for and the action under which it is reported.
 */
const heardChanges = [
  ['unionCustomerRefresh', 'joint'],
  ['clueEditRefresh', 'cluesEdit'],
  ['visitorFollowUpRefresh', 'followEdit'],
  ['clienteleEditRefresh', 'userEdit'],
  ['preSubscriptionRefresh', 'preSubscription'],
] as const

/** These give the customer to somebody else, so one customer takes them in turns. */
const moves: CustomerAction[] = [
  'assign',
  'distribution',
  'grab',
  'toPublicPool',
  'movePublic',
  'yrgkc',
  'yrljx',
  'hfkh',
]

/** Every action on a customer or clue card. Render `<CustomerActionPopups :actions />` beside the cards. */
export function useCustomerActions(options: CustomerActionOptions) {
  /** The card that was last opened or acted on. */
  const chooseCardInfo = ref<CustomerCard>({})
  // Undefined while a single card is acted on. `finish` compares batches by identity, so each
  // selection needs a new object.
  const batch = shallowRef<Subject['batch']>()
  const shows = reactive<Partial<Record<Popup, boolean>>>({})
  const current = (): Subject => ({ card: chooseCardInfo.value, batch: batch.value })
  // A batch outranks the card: with `oppIds` of "a" and "b" both are sent, and without a batch
  // only the card's own id.
  const idsOf = (on: Subject) => on.batch?.oppIds ?? [on.card.oppId!]
  /** The action that the user started last. Only this one may open something when its answer comes. */
  let latest: Subject | undefined
  // Compares objects, not ids. Running something else on the same card makes a new subject, and so
  // the earlier one stops being the latest.
  const isLatest = (on: Subject) => on === latest
  // Once the scope has ended no subject matches, so an answer that comes after that opens nothing.
  onScopeDispose(() => (latest = undefined))

  // `more` is spread last, so ids that come with an event replace those of the card, even where
  // they are undefined.
  function report(on: Subject, action: ActionResult['action'], more?: ActionResult['data']) {
    const { oppId, cusId, estateClueId, estateId } = on.card
    const ids = { oppId, cusId, estateClueId, estateId }
    options.onChange({ action, data: { ...ids, movesGroup: movesGroup(action, on.card), ...more } })
  }
  /** Reports an action that may have run on a batch. */
  function finish(on: Subject, action: ActionResult['action'], more?: ActionResult['data']) {
    // Empties the shared selection only if it is still the one that this action began with. When
    // "a" and "b" finish after "c" has been selected, "c" stays. For a single card both sides are
    // undefined, and the selection is emptied.
    if (on.batch === batch.value) Object.assign(vrzGlobalData, { oppIds: [], clueIds: [] })
    report(on, action, { isBatch: !!on.batch, ...more })
  }

  useEvent('customerCluesDetailNewIndexRefreshHandle', ({ type, oppId, cusId }) =>
    report(current(), `detail:${type}`, { oppId, cusId }),
  )
  // The card is looked up when the event arrives and not when the listener is set, so ids that the
  // event lacks come from the card chosen last.
  for (const [event, action] of heardChanges) useEvent(event, ids => report(current(), action, ids))

  const pool = useMoveToPublicPool(on => finish(on, 'guest'))
  const tags = useCardTags()
  // Both callbacks report the card that the conversion hands back, since another one may be chosen
  // by then.
  const conversion = useClueConversion(
    card => report({ card }, 'cluesEdit', { isConverted: true }),
    card => report({ card }, 'snatch'),
  )
  // Returns a handler for the table below; the popup opens when that handler is called.
  const show = (popup: Popup) => () => (shows[popup] = true)
  const movePublic = (on: Subject) => pool.open(on.card, on.batch)

  // Stage 2 puts customers into the dustbin and is asked about as dangerous; stage 0 brings them
  // back. Nothing is sent unless the user agrees. A refusal by the server is reported only to
  // lists that set `reportsRefusedStage`.
  async function changeStage(on: Subject, cusStage: 0 | 2, title: string, content: string) {
    if (!(await ask({ title, content, danger: cusStage === 2 }))) return
    const isChanged = await steps.changePhaseUser(idsOf(on), cusStage, options)
    if (isChanged) finish(on, 'stage')
    else if (options.reportsRefusedStage) finish(on, 'stage', { isRefused: true })
  }
  async function cancelExemption(on: Subject) {
    if (await steps.cancelOverdue(idsOf(on))) finish(on, 'exemption', { isExempt: false })
  }
  // Pinning and unpinning differ only in the request, and both are reported as `topping`.
  async function pin(on: Subject, request: typeof customerCenterApi.oppTopping) {
    await request({ oppId: on.card.oppId! })
    report(on, 'topping')
  }
  async function grab(on: Subject) {
    if (!(await ask({ title: '确定抢客？', content: '抢客后，该客户将由你跟进' }))) return
    // A refused customer may belong to a colleague by now.
    report(on, 'snatch', { isRefused: !(await steps.robGuest(on.card)) })
  }
  async function addlmkh(on: Subject) {
    const { oppId, cusId, saleId, jointGroup } = on.card
    const group = options.hasJointGroup
      ? jointGroup
      : (await customerCenterApi.getGroup({ oppId: oppId! })).data
    // Fetching the group can take a while. If the user has gone on to something else, the joint
    // page must not open over it.
    if (!isLatest(on)) return
    await links.openJointPage(on.card, group, {
      saleId,
      ...(options.jointWithCusId && { cusId: cusId ?? '' }),
    })
  }

  // The editors return true only once the change has been made and reported; their other paths
  // return undefined. The subject comes from `open`, so the text belongs to the customer for whom
  // the editor was opened.
  const exemption = useEditor(async (on: Subject, reason: string) => {
    await steps.setOverdue(idsOf(on), reason)
    finish(on, 'exemption', { isExempt: true })
    return true
  })
  const suggestion = useEditor(async (on: Subject, suggestionContent: string) => {
    const { oppId } = on.card
    if (!oppId) return showToast('缺少客户ID')
    if (!(await steps.addSuggestion(oppId, suggestionContent))) return
    report(on, 'pkjy')
    return true
  })
  const completion = useEditor(async (on: Subject, phone: string) => {
    if (!(await steps.completePhone(on.card, phone, options))) return
    report(on, 'bqyh')
    return true
  })
  async function saveTags(tagList: CustomerTagGroup[]) {
    // Taken before the request, so that the tags land on this card even if another one is opened
    // meanwhile.
    const on = current()
    // The request starts here. `underLoading` below only wraps the promise that is already
    // running.
    const request = crmApi.bindTag({ cusId: on.card.cusId!, tags: flattenTags(tagList) })
    const { tagLoadingText } = options
    if (!isOk((await (tagLoadingText ? steps.underLoading(request, tagLoadingText) : request)).code))
      return false
    // Writes through the ref into the very object that was passed to `run` or `goDetail`, so a
    // list holding that object has the new tags too. It comes after the check of the code, because
    // a failed save must leave the card as it was.
    Object.assign(on.card, { tagList, tags: flattenTags(tagList) })
    report(on, 'saveTag')
    return true
  }

  // The `Record` type demands a handler for every action, so a new id does not compile until it is
  // added here. Ids that mean the same in different lists share a handler.
  const handlers: Record<CustomerAction, (on: Subject) => unknown> = {
    // Only opens the popup. The result comes back later through `answers.allocated`.
    assign: ({ card }) =>
      card.estateClueId || card.oppId ? (shows.allocation = true) : showToast('缺少客户ID，无法分配'),
    distribution: show('allocation'),
    call: show('phones'),
    grab,
    toPublicPool: movePublic,
    movePublic,
    yrgkc: movePublic,
    yrljx: on =>
      changeStage(
        on,
        2,
        '操作提示',
        on.batch ? steps.groupDustbinQuestion : steps.dustbinQuestionOf(on.card, options),
      ),
    hfkh: on => changeStage(on, 0, '确定恢复客户', '操作后客户将重新进入公客池'),
    szyq: exemption.open,
    szmyq: exemption.open,
    setOverdue: exemption.open,
    qxyq: cancelExemption,
    qxmyq: cancelExemption,
    cancelOverdue: cancelExemption,
    pkjy: suggestion.open,
    bqyh: completion.open,
    zdkh: on => pin(on, customerCenterApi.oppTopping),
    qxzd: on => pin(on, customerCenterApi.cancelOppTopping),
    // Loading starts at once, and the second argument is asked when the tags are there: the popup
    // stays closed if the user has moved on.
    bq: on => tags.open(steps.fetchTags(on.card), () => isLatest(on)),
    lmkh: addlmkh,
    customer: on => conversion.start(on.card, () => isLatest(on)),
    aidc: on => links.openInOtherApp(on.card, () => isLatest(on)),
    fqrc: ({ card }) => links.startPreSubscription(card),
    txgj: ({ card }) => links.openFollowUp(card),
    bjzl: ({ card }) => links.openCustomerEdit(card),
    editEnterprise: ({ card }) => links.openCustomerEdit(card, { editType: 'enterprise' }),
    xsbjzl: ({ card }) => links.openClueEdit(card),
  }

  /** What waits for an answer. A second tap on it does nothing, and everything else can start. */
  const running = new Map<string, Subject>()
  // Starts an action unless the same one is already waiting for one of its customers. All `moves`
  // share the kind "move": while `yrljx` holds "move a" and "move b", `yrgkc` on "b" finds "move
  // b" and stops. `zdkh` on "a" uses "zdkh a" and may start.
  async function perform(id: CustomerAction) {
    const on = current()
    const kind = moves.includes(id) ? 'move' : id
    // `||` and not `??`, so that an empty `oppId` falls back to the clue's id as well.
    const ids = on.batch?.oppIds ?? [on.card.oppId || on.card.estateClueId]
    const keys = ids.map(one => `${kind} ${one}`)
    const earlier = keys.map(key => running.get(key)).find(Boolean)
    // A repeated tap makes the waiting action the latest again. If tags were asked for, another
    // action was started and tags are tapped once more, the first answer may open the popup after
    // all.
    latest = earlier ?? on
    if (earlier) return
    // The keys are set before the first await, so a second tap straight after this one already
    // finds them.
    for (const key of keys) running.set(key, on)
    try {
      await withReread(() => handlers[id](on))
    } catch (error) {
      // A failure ends here, so callers may drop the promise. The keys are released either way,
      // and the action can be tried again.
      reportError('customer action', error)
    } finally {
      for (const key of keys) running.delete(key)
    }
  }

  /** Runs a card's button or a menu item, on `info` or else on the card chosen last. */
  function run(id: CardButton, info = chooseCardInfo.value) {
    // Both values have to be set before `perform`, which reads them at once. Clearing the batch
    // keeps an earlier selection out of a single card's action.
    chooseCardInfo.value = info
    batch.value = undefined
    if (id !== 'more') return perform(id)
    // The menu is no action and sends nothing, but answers still on their way must not open
    // anything over it.
    latest = undefined
    shows.more = true
  }

  // Copies the ids first, so later changes to the selection do not reach a running action. Clue
  // ids go only into `clueIds`: clues 1 and 2 leave `oppIds` empty there and in the batch. An
  // empty selection empties both shared lists and ends with a toast.
  function batchHandle(id: CustomerAction, ids: Iterable<Id>, isClue = false) {
    const chosen = [...ids]
    const oppIds = isClue ? [] : chosen
    Object.assign(vrzGlobalData, { oppIds, clueIds: isClue ? chosen : [] })
    if (!chosen.length) return showToast('请选择操作卡片')
    batch.value = { isClue, oppIds }
    return perform(id)
  }

  /** Opens the detail page, and remembers the card for changes that are heard without their customer. */
  function goDetail(info: CustomerCard, isClue = !!info.estateClueId, overdueType?: string) {
    chooseCardInfo.value = info
    // Leaving for the detail page cancels what waiting actions could still open; their changes are
    // reported all the same.
    latest = undefined
    return isClue ? links.openClueDetail(info) : openPage(links.customerDetailUrl(info, overdueType))
  }

  // What the popups call back. An allocation brings its own card and ids, so its report does not
  // depend on what has been chosen since.
  const answers = {
    allocated: ({ card, isBatch, ids }: Allocated) =>
      finish({ card, ...(isBatch && { batch: { isClue: assignsClues.value, oppIds: ids } }) }, 'allocation'),
    call: callPhone,
    saveTags,
  }

  const actionIds = computed(() => options.offers(chooseCardInfo.value))
  // A batch says itself whether it holds clues. A single card counts as a clue if it has a clue id
  // and either no `oppId` yet or a place in a clue list.
  const assignsClues = computed(() => {
    const { estateClueId, oppId } = chooseCardInfo.value
    return batch.value?.isClue ?? (!!estateClueId && (!oppId || !!options.isClueList?.()))
  })
  // `reactive` unwraps the refs and computed values, so users read `actions.batch` without
  // `.value`.
  return reactive({
    chooseCardInfo,
    actionIds,
    assignsClues,
    batch,
    shows,
    exemption,
    suggestion,
    completion,
    pool,
    tags,
    conversion,
    answers,
    run,
    batchHandle,
    goDetail,
  })
}
