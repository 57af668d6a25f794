import { ref, watch } from 'vue'
import { closeVirtualVisit, manualEndVirtualVisit } from '@/api/virtualVisit'
import { useSubmit } from '@/composables/useSubmit'
import { showToast } from '@/platform/dialogs'
import { reportError } from '@/platform/log'
import { openPage, pageUrl } from '@/platform/pages'
import { failureText, isUnanswered } from '@/qv-base/http/failure'
import { toTimestampMs } from '@/utils/date'
import { closeReception, getVisitsDuringReception, startReception, type StartReceptionRequest } from './api'
import type { PromptOptions } from './promptOptions'
import { bigButtonOpening, type Opening, type PendingPrompt } from './prompts'
import { useReceptionState } from './useReceptionState'

export interface ConsoleHost {
  openMsgConfirm(options: PromptOptions): void
  closeMsgConfirm(): void
  openTodos(virtuallyId: string): void
  /** A reception has started or ended. */
  onChanged(): void
}

/** Starting and ending receptions, with the prompts that lead there. */
export function useReceptionConsole(host: ConsoleHost) {
  const { state, refresh, dropCurrent, showArrival } = useReceptionState(open)
  const dialog = ref<'arrival' | 'finish' | 'manualEnd'>()
  const receiveMsgType = ref<PendingPrompt>()

  function open(opening: Opening | 'arrival') {
    state.isAutoMsgConfirm = false
    if (opening === 'endPrompt') host.openMsgConfirm(endPrompt())
    else if (opening === 'switchPrompt' || opening === 'startPrompt') {
      receiveMsgType.value = opening
      host.openMsgConfirm(startPrompt(opening === 'switchPrompt'))
    } else dialog.value = opening
  }

  const runningName = () => state.current?.customerInfo?.name || '未匹配客户'

  const startPrompt = (hasCloseLast: boolean): PromptOptions => ({
    title: '开始录音',
    content: hasCloseLast
      ? '正在接待中，是否结束当前接待，开启录音并创建来访单'
      : '需要开始录音并自动创建来访单吗?',
    note: hasCloseLast ? `正在接待：${runningName()}` : '',
    leftText: '仅开始录音',
    rightText: '开始并创建来访单',
    needCommunication: true,
    onCancel: () => start({ hasCreateVisit: false, hasCloseLast }),
    onConfirm: level2Type =>
      start({ hasCreateVisit: true, hasCloseLast, customerId: state.cusId, level2Type }),
  })

  const endPrompt = (): PromptOptions => ({
    title: '',
    content: '是否结束当前接待',
    leftText: '仅结束录音',
    rightText: '结束录音并创建来访单',
    onCancel: () => endVirtuallyVisit(false),
    onConfirm: () => endVirtuallyVisit(true),
  })

  async function reload() {
    host.onChanged()
    await refresh()
  }

  /** Somebody may have been registered during the reception. */
  async function getLastVisitDetail(id?: string) {
    if (!id) return
    try {
      const { data } = await getVisitsDuringReception({ id })
      if (data?.popupType === 'RECEIVE_IMMEDIATELY') showArrival(data.visitDetailRespVo)
      else if (data?.popupType === 'RECEPTION_BY_OTHERS')
        host.openTodos(data.virtuallyVisitId ?? data.visitDetailRespVo?.virtuallyVisitId ?? '')
    } catch (error) {
      reportError('last visit detail', error)
    }
  }

  // One change at a time: a second tap must not end what the first one has started.
  const { submit: change, busy } = useSubmit((task: () => Promise<void>) => task())

  /** A start was sent and not refused, but no new reception has been seen since. */
  let mayHaveStarted = false
  watch(
    () => state.current?.id,
    id => {
      // What the dialog or prompt asks about is over, and its button would now end or start another reception.
      host.closeMsgConfirm()
      if (dialog.value !== 'arrival') dialog.value = undefined
      if (!id) {
        // Nothing is left that a start would have to end first.
        if (receiveMsgType.value === 'switchPrompt') receiveMsgType.value = 'startPrompt'
        return
      }
      mayHaveStarted = false
      // The customer may have been received by now: the start got no answer, or the desk has registered them.
      receiveMsgType.value = undefined
    },
    { flush: 'sync' },
  )

  const start = (request: StartReceptionRequest) =>
    change(async () => {
      // The next refresh would otherwise ask at once whether to end the new reception.
      state.isAutoMsgConfirm = false
      mayHaveStarted = true
      try {
        await startReception(request)
      } catch (thrown) {
        mayHaveStarted = isUnanswered(thrown)
        throw thrown
      }
      showToast({ title: request.hasCreateVisit ? '来访单创建成功' : '操作成功', icon: 'success' })
      receiveMsgType.value = undefined
      // What was started may belong to no customer yet.
      state.cusId = ''
      await reload()
      void getLastVisitDetail(state.current?.id)
    })

  function receiveArrival() {
    const { customer, id } = (state.rangeInfo ?? {}) as { customer?: { id?: string }; id?: string }
    return start({
      hasCreateVisit: false,
      hasCloseLast: Boolean(state.current),
      customerId: customer?.id ?? id,
    })
  }

  function afterEnd(id: string) {
    dropCurrent()
    void reload()
    void getLastVisitDetail(id)
  }

  const endVirtuallyVisit = (withOrder: boolean) =>
    change(async () => {
      if (!state.current) return
      const { id, userId, startVisitTime } = state.current
      await closeReception({ virtuallyId: id })
      if (!withOrder) {
        showToast({ title: '操作成功', icon: 'success' })
        return afterEnd(id)
      }
      dropCurrent()
      const time = toTimestampMs(startVisitTime) || ''
      await openPage(
        pageUrl('/qvapp-aicard/visitorOrder/next', { time, goBack: -1, id: userId, timeDisabled: true }),
      )
    })

  const doFinishReceive = () =>
    change(async () => {
      const id = state.current?.id
      try {
        if (!id) return
        await closeVirtualVisit({ id })
        showToast({ title: '提交成功', icon: 'success', duration: 1000 })
        afterEnd(id)
      } finally {
        if (dialog.value === 'finish') dialog.value = undefined
      }
    })

  const confirmManualEndReceive = () =>
    change(async () => {
      if (!state.current) return
      try {
        await manualEndVirtualVisit({ id: state.current.id })
      } catch (error) {
        return showToast(failureText(error, '结束接待失败'))
      }
      showToast('已结束接待，录音同步中')
      dialog.value = undefined
      dropCurrent()
      void reload()
    })

  async function handleActionClick() {
    if (busy.value) return
    if (mayHaveStarted) await change(refresh)
    const { current, systemConfig } = state
    const opening = bigButtonOpening(receiveMsgType.value, current, systemConfig)
    if (opening === 'start') return start({ hasCreateVisit: false, hasCloseLast: false })
    open(opening)
  }

  return {
    state,
    dialog,
    busy,
    runningName,
    refresh,
    handleActionClick,
    receiveArrival,
    doFinishReceive,
    confirmManualEndReceive,
  }
}
