import { promiseTimeout, until } from '@vueuse/core'
import { reactive } from 'vue'
import { saveWithoutForm } from '@/composables/useSave'
import { useSubmit } from '@/composables/useSubmit'
import { showToast } from '@/platform/dialogs'
import { reportError } from '@/platform/log'
import { masked } from '@/platform/masked'
import { failureText } from '@/qv-base/http/failure'
import { type BadgeResult, blueCardRecordWay, useVoiceCardSDK } from '@/qvapp-vrz/composables/useVoiceCardSDK'
import { customerCenterApi } from '@/qvapp-vrz/util/api/customerCenter'
import { runningVisits, visitApi } from '@/qvapp-vrz/util/api/visit'
import type { VisitListItem } from '@/qvapp-vrz/util/api/visitRecords'
import { sameId } from '@/utils/ids'
import { isClientFailure } from '@/vorenza/qv-base/http/request'
import { getAuthConfig } from '@/vorenza/qv-base/utils/storage'
import { bindFile, bindRecord, checkBadgeAfterCompletion } from './bindRecording'

export interface VisitCompletion {
  visitId?: string
  /** No other reception still needs the running recording. */
  uploadVoice?: boolean
  recordStatus?: string
}

interface Confirmation {
  /** False where the badge can't be reached. */
  binds?: boolean
  /** The badge records only for this confirmation. */
  startsRecording?: boolean
}

interface Host {
  update(visit: VisitListItem): unknown
  reload(): unknown
}

/** A badge that never answers must not keep visitors waiting. Its search takes up to 10 s, after a permission prompt. */
function withLimit<T extends Record<string, () => Promise<BadgeResult>>>(calls: T): T {
  const limit = () => promiseTimeout(20_000).then(() => ({ code: '-11', data: null, msg: '工牌未连接' }))
  const limited = Object.entries(calls).map(([name, call]) => [name, () => Promise.race([call(), limit()])])
  return Object.fromEntries(limited)
}

// Both outlive the page, as the recording does: after a lost answer the user may open it again.
/** The visit that the badge has last begun to record. */
let recorded: VisitListItem | undefined
/** Confirmations that got no answer, by visit id. The server may have carried them out. */
const unsure = new Map<unknown, Confirmation>()

/** Confirms receptions and records them with the consultant's badge. */
export function useBadgeReception(host: Host) {
  const way = blueCardRecordWay()
  const sdk = withLimit(useVoiceCardSDK(getAuthConfig().aiVoiceCard?.sn ?? ''))
  const popups = reactive({ choice: false, link: false, closing: false, isConfirming: false })
  /** The visit that the popups are about. */
  let current: VisitListItem
  /** The stop after a completed visit. */
  let ending: Promise<unknown> | undefined
  let end = () => {}
  function wait(title: string) {
    end()
    void masked(title, () => new Promise<void>(done => (end = done)))
  }
  /** Shows a message in place of the loading view. Resolves when it has been read, before the next one replaces it. */
  function say(title: string, mask = true) {
    end()
    showToast({ title, duration: 1500, mask })
    return new Promise<void>(resolve => setTimeout(resolve, 1500))
  }

  async function bindCurrentFile() {
    wait('录音检测中')
    const state = await sdk.minxinGetRecordStatus()
    if (state.code !== '200') return say(state.msg)
    if (String(state.data) === '0') return say('工牌未录音')
    recorded = current
    const file = await sdk.minxinGetCurrentRecordFileName()
    const failure = file.code === '200' ? await bindFile(current, file.data) : file.msg
    if (failure) await say(failure)
  }

  /** An idle badge refuses to stop, which is as good as stopping. */
  async function stopBadge() {
    const stopped = await sdk.minxinStopRecord()
    // Another question to a badge out of reach would only take another 10 s.
    if (['200', '-11'].includes(stopped.code)) return stopped
    const state = await sdk.minxinGetRecordStatus()
    return state.code === '200' && String(state.data) === '0' ? state : stopped
  }

  async function stopRecording() {
    const { code } = await stopBadge()
    popups.closing = code !== '200'
  }

  async function sendConfirmation({ binds = true, startsRecording = false }: Confirmation = {}) {
    wait('确认接待中')
    const { oppId, cusId, visitId, remarkName, saleId, saleName } = current
    let isUnsure = unsure.has(visitId)
    try {
      const confirmed = isUnsure && (await runningVisits(50)).find(visit => sameId(visit.visitId, visitId))
      isUnsure = false
      const body = { oppId, cusId: cusId ?? '', visitId, remarkName, saleId, saleName }
      current = { ...current, ...(confirmed || (await visitApi.postVisitSaleReception(body)).data) }
      unsure.delete(visitId)
    } catch (error) {
      const text = failureText(error, '接待失败')
      if (isUnsure || isClientFailure(error as object)) {
        // The reception may be confirmed, so its recording goes on.
        if (!unsure.has(visitId)) recorded = current
        unsure.set(visitId, { binds, startsRecording })
        return showToast(text)
      }
      unsure.delete(visitId)
      if (!startsRecording) return showToast(text)
      await stopRecording()
      return showToast(popups.closing ? text : `${text}，工牌已停止录音`)
    }
    host.update(current)
    const bindsFile = way === 'app' && binds
    const said = say('确认接待成功', bindsFile)
    if (bindsFile) await said.then(bindCurrentFile)
    if (way === 'card') await bindRecord(current).catch(error => reportError('badge binding', error))
    host.reload()
  }

  async function confirmReception() {
    const before = unsure.get(current.visitId)
    if (before) {
      // The badge may have been stopped since, or record another visitor.
      const restarts = way === 'app' && before.binds && (await sdk.minxinStartRecord()).code === '200'
      if (restarts) recorded = current
      const isRecorded = sameId(recorded?.visitId, current.visitId)
      return sendConfirmation({
        ...before,
        startsRecording: restarts || (before.startsRecording && isRecorded),
      })
    }
    if (way !== 'app') return sendConfirmation()
    const [running, state] = await Promise.all([runningVisits(1), sdk.minxinGetRecordStatus()])
    const isRecording = state.code === '200' && String(state.data) === '1'
    if (isRecording && running.length) return void (popups.choice = true)
    if (isRecording) return sendConfirmation()
    if (state.code === '200' && (await sdk.minxinStartRecord()).code === '200')
      return sendConfirmation({ startsRecording: true })
    Object.assign(popups, { link: true, isConfirming: true })
  }

  async function openVoice() {
    wait('开启录音')
    const started = await sdk.minxinStartRecord()
    const before = sameId(recorded?.visitId, current.visitId) && unsure.get(current.visitId)
    // A confirmation without an answer: the badge records this visitor already, and only the binding is missing.
    if (started.code === '24' && before && before.binds) return sendConfirmation(before)
    if (started.code === '24') return say(started.msg).then(() => void (popups.choice = true))
    if (started.code !== '200') return void Object.assign(popups, { link: true, isConfirming: false })
    const file = await sdk.minxinGetCurrentRecordFileName()
    const failure =
      file.code === '200' ? await bindFile(current, file.data) : file.msg || '获取当前录音文件名失败'
    if (failure) await stopRecording()
    showToast(failure || '连接成功！')
    if (failure) return
    recorded = current
    host.reload()
  }

  async function endOtherReceptions() {
    const running = await runningVisits(50)
    const others = running.filter(visit => !sameId(visit.visitId, current.visitId))
    // The batch would also end the visit that is to be recorded.
    return others.length < running.length
      ? Promise.all(others.map(({ visitId }) => customerCenterApi.visitComplete({ visitId })))
      : customerCenterApi.visitBatchComplete()
  }

  /** Returns whether the badge has begun a new recording. */
  async function restartRecording() {
    if (!(await endOtherReceptions().catch(() => undefined))) return false
    const stopped = await stopBadge()
    const result = stopped.code === '200' ? await sdk.minxinStartRecord() : stopped
    if (result.code !== '200') await say(result.msg)
    return result.code === '200'
  }

  /** 1 ends the other receptions and records anew, 2 does nothing, 3 leaves the badge as it is. */
  async function switchRecording(type: number) {
    popups.choice = false
    if (type === 2) return
    await sendConfirmation({ startsRecording: type === 1 && (await restartRecording()) })
  }

  // One flow at a time; each ends without a loading view.
  const { submit: run, busy } = useSubmit(async (flow: () => Promise<unknown>, visit?: VisitListItem) => {
    current = visit ?? current
    wait('正在连接中')
    // Until the badge has stopped, it seems to record this visitor already. If it can't be stopped, the flow notices.
    await ending
    popups.closing = false
    await saveWithoutForm(flow).finally(() => end())
  })

  return {
    way,
    popups,
    confirmReception: (visit: VisitListItem) => run(confirmReception, visit),
    openVoice: (visit: VisitListItem) => run(openVoice, visit),
    switchRecording: (type: number) => run(() => switchRecording(type)),
    /** A badge that cannot be reached must not keep the visitor waiting: cancelling confirms without it. */
    answerLink(type: 'cancel' | 'confirm') {
      if (type === 'confirm') return run(popups.isConfirming ? confirmReception : openVoice)
      if (popups.isConfirming) return run(() => sendConfirmation({ binds: false }))
    },
    retryStop: () => run(stopRecording),
    /** Returns the listener for the completion of a visit, which is unknown after a reload. */
    completion(visit?: VisitListItem) {
      const before = recorded
      return async ({ uploadVoice, recordStatus }: VisitCompletion) => {
        if (visit)
          saveWithoutForm(() => checkBadgeAfterCompletion(visit)).catch(error =>
            reportError('badge check', error),
          )
        // The server does not know of a recording that a lost confirmation has left unbound.
        const isUnbound =
          sameId(recorded?.visitId, visit?.visitId) && unsure.get(visit?.visitId)?.startsRecording
        if (way !== 'app' || !(isUnbound || (uploadVoice ?? Number(recordStatus)))) return
        if (busy.value) await until(busy).toBe(false)
        // The response may come late, when the badge already records the next visitor.
        if (recorded === before) ending = stopRecording()
      }
    },
  }
}
