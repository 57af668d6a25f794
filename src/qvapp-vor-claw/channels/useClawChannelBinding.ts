/*
 * Keeps the reactive state of binding one message channel. Work runs through operate, which stops
 * the timers, opens a new generation and hands isCurrent to the steps; they test it after waiting
 * and before they write to the state. An unbound or expired channel leads to a QR code that is
 * polled every 5 seconds until it is confirmed or expires, and a confirmed one goes on to the
 * activation wait.
 */
import { onScopeDispose, reactive, toRefs } from 'vue'
import { useLatest } from '@/composables/useLatest'
import { useReread } from '@/composables/useReread'
import { reportError } from '@/platform/log'
import { failureText } from '@/qv-base/http/failure'
import { firstText } from '@/utils/looseFields'
import { createActivationWait } from './activationWait'
import {
  fetchChannelRecord,
  fetchChannelStatuses,
  fetchInsufficientProjects,
  fetchQrCode,
  fetchQrStatus,
  postUnbind,
} from './channelApi'
import { channelOf, channelStateOf, type ChannelStatuses } from './clawChannels'

const qrPollMs = 5000
/**
 * The longest delay that setTimeout accepts, about 24.8 days; a larger one would fire at once.
 */
const longestTimer = 2 ** 31 - 1

const blankBinding = () => ({
  qrcodeUrl: '',
  channelSessionKey: '',
  channelId: '',
  channelError: '',
  bindStatus: '',
  insufficientProjects: [] as unknown[],
  activationReady: false,
  channelLoading: false,
  channelUnbinding: false,
})

type IsCurrent = () => boolean

/** Binds, activates and unbinds message channels. Each operation makes the earlier ones stale. */
export function useClawChannelBinding() {
  // The type and the statuses stay outside blankBinding, so a reset keeps them. The two activation
  // flags are reset by activation.stop.
  const state = reactive({
    ...blankBinding(),
    channelType: 'wechat',
    channelStatuses: {} as ChannelStatuses,
    activationPolling: false,
    activationChecking: false,
  })
  const generations = useLatest()
  const activation = createActivationWait(state)
  let qrPoll: ReturnType<typeof setInterval> | undefined
  let qrExpiry: ReturnType<typeof setTimeout> | undefined

  function clearChannelTimers() {
    clearInterval(qrPoll)
    clearTimeout(qrExpiry)
    // qrPoll doubles as a flag: while it is set, the code on screen is still undecided.
    qrPoll = undefined
    activation.stop()
  }

  function nextGeneration(change: Partial<typeof state>) {
    clearChannelTimers()
    Object.assign(state, change)
    return generations.begin()
  }

  // Resolves to true only if the work succeeded and no newer operation has begun. Failures don't
  // reject; they end up in channelError.
  async function operate(
    failed: string,
    work: (isCurrent: IsCurrent) => Promise<unknown>,
    start: Partial<typeof state> = { ...blankBinding(), channelLoading: true },
  ) {
    const isCurrent = nextGeneration(start)
    try {
      await work(isCurrent)
      return isCurrent()
    } catch (failure) {
      reportError('message channel', failure, failed)
      // A stale failure is logged but not shown. The message in the failure's data comes before
      // the general text.
      if (isCurrent())
        state.channelError = firstText(failure, 'data.msg') || failureText(failure, failed).trim()
      return false
    } finally {
      // A stale operation must not clear the loading flags that its successor has set.
      if (isCurrent()) state.channelLoading = state.channelUnbinding = false
    }
  }

  // Resolves to whether the caller may go on; a late answer leaves the statuses alone.
  async function loadStatuses(isCurrent: IsCurrent) {
    const statuses = await fetchChannelStatuses()
    if (isCurrent()) state.channelStatuses = statuses
    return isCurrent()
  }

  function expire() {
    clearChannelTimers()
    Object.assign(state, { bindStatus: 'expired', channelError: '二维码已过期，请重新获取' })
  }

  async function pollQrStatus(isCurrent: IsCurrent) {
    // false marks a failed request, which is skipped so that the next tick can try again.
    const data = await fetchQrStatus(state.channelSessionKey).catch(() => false as const)
    // Ticks overlap on a slow network; a late one must not undo the outcome of another.
    if (data === false || !isCurrent() || !qrPoll) return
    state.bindStatus = data?.status ?? ''
    if (state.bindStatus === 'expired') return expire()
    if (state.bindStatus !== 'confirmed') return
    state.channelId = firstText(data, 'channelInstanceId', 'channelId') || state.channelId
    // Polling has to stop before the statuses are awaited, or another tick could handle the same
    // confirmation again.
    clearChannelTimers()
    if ((await loadStatuses(isCurrent)) && channelOf(state.channelType)!.activationRequired)
      activation.start()
  }

  async function showQrCode(isCurrent: IsCurrent) {
    const { sessionKey, image, channelId, expiresAt } = await fetchQrCode(state.channelType)
    if (!isCurrent()) return
    Object.assign(state, {
      channelSessionKey: sessionKey,
      qrcodeUrl: image,
      channelId,
      bindStatus: 'waiting',
    })
    qrPoll = setInterval(() => void pollQrStatus(isCurrent), qrPollMs)
    const lastPoll = async () => {
      // The code may have been confirmed while the phone slept.
      await pollQrStatus(isCurrent)
      // A poll that confirmed or expired the code has cleared qrPoll, so this runs only while the
      // code is undecided.
      if (isCurrent() && qrPoll) expire()
    }
    // An expiry in the past gives a delay of 0, so the last poll comes right away.
    qrExpiry = setTimeout(() => void lastPoll(), Math.min(Math.max(0, expiresAt - Date.now()), longestTimer))
  }

  async function readChannelList(isCurrent: IsCurrent) {
    const record = await fetchChannelRecord(state.channelType)
    if (!isCurrent() || !record) return
    state.channelId = firstText(record, 'channelId')
    state.bindStatus = record.enabled ? 'confirmed' : 'disabled'
    // Only a disabled channel is asked for the projects that are short of credit.
    const projects = record.enabled ? [] : await fetchInsufficientProjects(state.channelType)
    if (isCurrent()) state.insufficientProjects = projects
  }

  const loadChannel = () =>
    operate('加载渠道状态失败', async isCurrent => {
      if (!(await loadStatuses(isCurrent))) return
      const status = state.channelStatuses[state.channelType]
      const found = channelStateOf(status)
      if (found === 'unknown') return readChannelList(isCurrent)
      // What remains here is 'unbound' or 'expired', and both need a new code.
      if (found !== 'ready' && found !== 'pending-activation') return showQrCode(isCurrent)
      Object.assign(state, {
        bindStatus: 'confirmed',
        channelId: firstText(status, 'channelId'),
        activationReady: found === 'ready',
      })
      if (found !== 'ready') activation.start()
    })

  // Uses the default start of operate, so it blanks the binding and ends the polling of a code on
  // screen.
  const checkChannel = async () =>
    (await operate('加载渠道状态失败', loadStatuses))
      ? { statuses: state.channelStatuses }
      : { error: state.channelError }

  async function selectChannelType(type: string) {
    if (!channelOf(type) || type === state.channelType) return
    state.channelType = type
    await loadChannel()
  }

  async function unbindChannel() {
    if (!state.channelId) state.channelError = '未找到可解绑的渠道'
    // The second test keeps a repeated press from sending another unbind request.
    if (!state.channelId || state.channelUnbinding) return false
    async function unbind(isCurrent: IsCurrent) {
      await postUnbind(state.channelId, state.channelType)
      if (!isCurrent()) return
      Object.assign(state, blankBinding())
      await loadStatuses(isCurrent)
    }
    // Only the flags change at the start: channelId is needed for the request and has to survive a
    // failure.
    return operate('解绑失败，请稍后重试', unbind, { channelUnbinding: true, channelError: '' })
  }

  function handleQrcodeLoadError() {
    // A new generation also makes polls under way stale, so they can't confirm a code that was not
    // displayed.
    nextGeneration({
      bindStatus: '',
      qrcodeUrl: '',
      channelSessionKey: '',
      channelLoading: false,
      channelError: '二维码加载失败，请重新获取',
    })
  }

  useReread(() => (state.channelId ? loadChannel() : undefined))

  const closeChannelBinding = () => void nextGeneration(blankBinding())
  onScopeDispose(closeChannelBinding)

  // toRefs keeps the returned fields linked to the state; spreading the state itself would copy
  // its current values.
  return reactive({
    ...toRefs(state),
    checkChannel,
    loadChannel,
    loadQrcode: () => operate('获取二维码失败', showQrCode),
    selectChannelType,
    // Passing true marks the check as the user's, which sets activationChecking, and the wait gets
    // a new deadline.
    retryActivation: () => activation.start(true),
    unbindChannel,
    handleQrcodeLoadError,
    closeChannelBinding,
  })
}
