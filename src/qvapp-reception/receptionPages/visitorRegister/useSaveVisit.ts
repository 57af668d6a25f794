/*
 * Saves the visit form as a draft or as a submit, without creating a second visit when an answer
 * gets lost. `toSave` checks the form and builds the record; `send` then looks up the phone and
 * the open visits and passes the record to `store`, which either creates a visit or updates the
 * one that a lost request left behind. Each save that ends the page goes through `finish`, which
 * shows the message, announces the change and tells the host to leave. The host supplies the
 * form's state and asks for the judgement.
 */
import { useLoad } from '@/composables/useLoad'
import { pageDone, saveWithoutForm, useSave } from '@/composables/useSave'
import { ask, showToast } from '@/platform/dialogs'
import { events } from '@/platform/events'
import { reportError } from '@/platform/log'
import { masked } from '@/platform/masked'
import { createdOnce } from '@/qv-base/http/createdOnce'
import { isRefusal } from '@/qv-base/http/failure'
import { type HttpAnswer, isOk } from '@/qv-base/http/http'
import type { CustomFieldGroup } from '@/qvapp-vrz/components/customFromItem/fields'
import { checkCustomForm } from '@/qvapp-vrz/components/customFromItem/formCheck'
import { customerCenterApi } from '@/qvapp-vrz/util/api/customerCenter'
import { visitApi } from '@/qvapp-vrz/util/api/visit'
import type { VisitListItem, VisitPhoneRecord } from '@/qvapp-vrz/util/api/visitRecords'
import { visitVoiceApi } from '@/qvapp-vrz/util/api/visitVoice'
import { isClosedVisit } from '@/qvapp-vrz/util/visitStatus'
import { getCurrentIdsSync, getSessionUser } from '@/vorenza/qv-base/utils/gutils'
import { getAuthConfig } from '@/vorenza/qv-base/utils/storage'
import { visitSavedEvent } from '../../util/routes'
import { fetchOpenVisits, findPhoneRecord } from '../../util/visitRequests'
import { addStoredTags } from './loadVisit'
import {
  buildVisitRecord,
  type ChannelJudgement,
  draftRecord,
  submitRecord,
  type VisitRecord,
} from './visitRecord'
import { idOf, type VisitState } from './visitState'

type SavedVisit = Partial<Pick<VisitListItem, 'visitId' | 'visitTime'>>

interface Ending {
  pagesBack: number
  /** Set after a submit. */
  visitId?: string
  /** The desk refused the agent's report. */
  isRefused?: boolean
}

interface Host {
  visit(): { state: VisitState; groups: CustomFieldGroup[] }
  askJudgement(): void
  /** The page is finished. Resolves once it has been left. */
  done(result: Ending): unknown
}

/** Where consultants do not confirm receptions, the desk's submit starts one, and so binds the recording. */
async function visitorAiCard(record: VisitRecord, saved: SavedVisit) {
  // The recording is bound only for this role, with the voice card permitted, and when the server
  // does not report confirmed receptions.
  if (getCurrentIdsSync().roleCode !== 'ZKY' || !getAuthConfig().aiVoiceCard?.permit) return
  if ((await customerCenterApi.getHasSureRecep()).data) return
  await visitVoiceApi.bindRecord({
    receptionId: saved.visitId ?? '',
    registrationDate: saved.visitTime,
    salePhone: record.salePhone,
    customerList: [{ customerPhone: record.phone, customerName: record.remarkName }],
  })
}

/** Was the phone registered since the form opened? A customer whose last visit was over by then may come again. */
function isNewVisit({ status }: VisitPhoneRecord, { lastVisitStatus }: VisitState) {
  // A record with status 0 or none is still pending and doesn't block. With 3 before and 3 now
  // both visits are closed, so the customer may come again; with 3 before and 1 now an open visit
  // has appeared meanwhile.
  return !!Number(status) && !(isClosedVisit(status) && isClosedVisit(lastVisitStatus))
}

export function useSaveVisit(host: Host) {
  function finish(message: string, ending: Partial<Ending> = {}) {
    showToast(message)
    events.emit(visitSavedEvent)
    // A missing, zero or unreadable `delta` means one page. `ending` is spread later, so a refusal
    // can set its own `pagesBack`.
    const pagesBack = Number(host.visit().state.options.delta) || 1
    return pageDone(async () => host.done({ pagesBack, ...ending }))
  }

  const openVisits = useLoad(fetchOpenVisits)
  type Answer = Pick<HttpAnswer<SavedVisit | null>, 'code' | 'data'>
  /** `isTaken`: the phone already has an open visit. */
  type Sending = [record: VisitRecord, isDraft: boolean, judgement?: ChannelJudgement, isTaken?: boolean]
  function post(record: VisitRecord, isDraft: boolean, judgement?: ChannelJudgement): Promise<Answer> {
    const { options } = host.visit().state
    if (!isDraft) return visitApi.postCrmVisitAdd(submitRecord(record, options, judgement))
    const { postCrmVisitBeingAdd, postCrmVisitBeingUpdate } = customerCenterApi
    // Drafts have separate requests for creating and updating, chosen by `visitId`. A submit uses
    // one request for both.
    return (record.visitId ? postCrmVisitBeingUpdate : postCrmVisitBeingAdd)(draftRecord(record, options))
  }
  /** Resolves to undefined when the phone keeps the visit that it has. */
  const store = createdOnce<Sending, Answer | undefined, VisitListItem>({
    send: async (record, isDraft, judgement, isTaken) =>
      isTaken ? undefined : post(record, isDraft, judgement),
    list: () => openVisits,
    key: 'visitId',
    // The list may name a known customer differently, but a phone has only one open visit.
    isOwn: (visit, { saleId }) => idOf(visit.saleId) === idOf(saleId),
    async update(visit, record, isDraft, judgement, isTaken) {
      // Status 0 is a draft, which still has to be sent to take over what the form says now.
      const isSubmitted = !!Number(visit.status)
      // The request that has just lost its answer was stored.
      if (isSubmitted && !isTaken) return { code: 0, data: visit }
      return post({ ...record, visitId: visit.visitId }, isDraft, judgement).catch(thrown => {
        // A submitted visit that takes no correction counts as existing, which `send` reports by
        // `refuse`. Other failures, and those of a draft, are passed on so that the user can try
        // again.
        if (!isSubmitted || !isRefusal(thrown)) throw thrown
        return undefined
      })
    },
  })

  const { save: toSave, busy } = useSave(async (isDraft: boolean, judgement?: ChannelJudgement) => {
    const { state, groups } = host.visit()
    const { options } = state
    if (options.pageType === 'detail') return
    const problem = checkCustomForm(groups, { creditCode: true })
    if (problem) return showToast(problem.message)
    // Has to come before the record is built, which reads the tags from `state` and leaves them
    // out if the stored ones could not be read.
    await addStoredTags(state, groups)
    const record = buildVisitRecord(state, groups, {
      tenantId: getSessionUser().tenantId,
      estateId: getCurrentIdsSync().estateId,
    })
    if (!isDraft && !record.saleId) return showToast('请选择置业顾问')
    // Nothing is sent yet. The save starts over when `toSave` is called with the judgement, which
    // then skips this step.
    if (!isDraft && !judgement && state.repInfo && ['1', 'true'].includes(options.ruleJudgment ?? ''))
      return void host.askJudgement()
    return masked('保存中', () => send(record, state, isDraft, judgement))
  })

  async function send(
    record: VisitRecord,
    state: VisitState,
    isDraft: boolean,
    judgement?: ChannelJudgement,
  ) {
    const { options } = state
    // The open visits must be known before anything is sent, since a lost visit is recognised by
    // not having been among them. A list that is already loaded is kept for the same reason: a
    // fresh one could include the lost visit.
    const [existing, setting] = await Promise.all([
      findPhoneRecord(options.phone, options.repId),
      isDraft ? visitApi.getVisitSetting({}) : undefined,
      openVisits.data ?? openVisits.load(options),
    ])
    const isTaken = !!existing && isNewVisit(existing, state)
    const refuse = () => finish('接访单已创建，不允许重复创建', { pagesBack: 1 })
    // A submit goes on even when the phone is taken, because the open visit may be its own from an
    // attempt that lost its answer. `store` finds that out.
    if (isTaken && isDraft) return refuse()
    const content = '自动排班时暂存顾问并不是最终接待顾问,处理接访单时将重新确认'
    if (setting?.data?.autoTurnFlag && !(await ask({ title: '提示', content, showCancel: false }))) return
    // Without an id, `post` would create a new draft instead of updating the one being edited.
    if (isDraft && options.pageType === 'edit' && !record.visitId) return showToast('暂存必须有接访单号')
    const answer = await store(record, isDraft, judgement, isTaken)
    if (!answer) return refuse()
    const { code, data } = answer
    if (!isOk(code)) return
    if (isDraft) return finish('暂存成功')
    const saved = data ?? {}
    // Not awaited, so the page finishes without the binding, and a failure is only logged: the
    // visit itself is already stored.
    saveWithoutForm(() => visitorAiCard(record, saved)).catch(error =>
      reportError('recording binding', error),
    )
    return finish('保存成功', { visitId: saved.visitId, isRefused: judgement?.type === 'invalid' })
  }

  return { toSave, busy }
}
