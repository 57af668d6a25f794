import { pageDone, saveWithoutForm, useSave } from '@/composables/useSave'
import { ask, showToast } from '@/platform/dialogs'
import { events } from '@/platform/events'
import { reportError } from '@/platform/log'
import { masked } from '@/platform/masked'
import { isUnanswered } from '@/qv-base/http/failure'
import { isOk } from '@/qv-base/http/http'
import { sentOnce } from '@/qv-base/http/sentOnce'
import type { CustomFieldGroup } from '@/qvapp-vrz/components/customFromItem/fields'
import { checkCustomForm } from '@/qvapp-vrz/components/customFromItem/formCheck'
import { customerCenterApi } from '@/qvapp-vrz/util/api/customerCenter'
import { visitApi } from '@/qvapp-vrz/util/api/visit'
import type { VisitPhoneRecord } from '@/qvapp-vrz/util/api/visitRecords'
import { visitVoiceApi } from '@/qvapp-vrz/util/api/visitVoice'
import { isClosedVisit } from '@/qvapp-vrz/util/visitStatus'
import { sameId } from '@/utils/ids'
import { getCurrentIdsSync, getSessionUser } from '@/vorenza/qv-base/utils/gutils'
import { getAuthConfig } from '@/vorenza/qv-base/utils/storage'
import { visitSavedEvent } from '../../util/routes'
import { findPhoneRecord, findVisit } from '../../util/visitRequests'
import {
  buildVisitRecord,
  type ChannelJudgement,
  draftRecord,
  submitRecord,
  type VisitRecord,
} from './visitRecord'
import type { VisitState } from './visitState'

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
async function visitorAiCard(record: VisitRecord, saved: { visitId?: string; visitTime?: string }) {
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
  return !!Number(status) && !(isClosedVisit(status) && isClosedVisit(lastVisitStatus))
}

/** `allotTime` may be the current time, which differs with each try. */
const withoutTime = ({ allotTime: _, ...record }: VisitRecord) => record

const isPending = (record?: VisitPhoneRecord) => String(record?.status) === '0'

export function useSaveVisit(host: Host) {
  function finish(message: string, ending: Partial<Ending> = {}) {
    showToast(message)
    events.emit(visitSavedEvent)
    const pagesBack = Number(host.visit().state.options.delta) || 1
    return pageDone(async () => host.done({ pagesBack, ...ending }))
  }

  /** A draft got no answer, and the phone had no pending record before: one that it has now is this draft. */
  let isDraftLost = false
  async function findDraft() {
    const { phone, repId } = host.visit().state.options
    return isDraftLost && isPending(await findPhoneRecord(phone, repId)) && { code: '0' }
  }
  const addDraft = sentOnce(
    (draft: VisitRecord) => customerCenterApi.postCrmVisitBeingAdd(draft),
    findDraft,
    undefined,
    withoutTime,
  )

  /** Resolves to undefined when the phone has got another visit meanwhile. */
  const submit = sentOnce(
    async (record: VisitRecord, isTaken: boolean, judgement?: ChannelJudgement) => {
      if (isTaken) return
      const { options } = host.visit().state
      return (await visitApi.postCrmVisitAdd(submitRecord(record, options, judgement))).data ?? {}
    },
    async (_, { phone, repId, saleId }) => {
      const visit = await findVisit(['1', '2', '3'], phone, repId)
      return sameId(visit?.saleId, saleId) && visit
    },
    undefined,
    withoutTime,
  )

  async function saveZancun(
    record: VisitRecord,
    { options }: VisitState,
    existing?: VisitPhoneRecord,
    autoTurnFlag?: boolean,
  ) {
    const content = '自动排班时暂存顾问并不是最终接待顾问,处理接访单时将重新确认'
    if (autoTurnFlag && !(await ask({ title: '提示', content, showCancel: false }))) return false
    const isUpdate = options.pageType === 'edit'
    if (isUpdate && !record.visitId) return showToast('暂存必须有接访单号')
    const send = isUpdate ? customerCenterApi.postCrmVisitBeingUpdate : addDraft
    isDraftLost ||= !isUpdate && !isPending(existing)
    const answer = await send(draftRecord(record, options))
    isDraftLost &&= isUnanswered(answer)
    return isOk(answer.code) && finish('暂存成功')
  }

  const { save: toSave, busy } = useSave(async (isDraft: boolean, judgement?: ChannelJudgement) => {
    const { state, groups } = host.visit()
    const { options } = state
    if (options.pageType === 'detail') return
    const problem = checkCustomForm(groups, { creditCode: true })
    if (problem) return showToast(problem.message)
    const record = buildVisitRecord(state, groups, {
      tenantId: getSessionUser().tenantId,
      estateId: getCurrentIdsSync().estateId,
    })
    if (!isDraft && !record.saleId) return showToast('请选择置业顾问')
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
    const [existing, setting] = await Promise.all([
      findPhoneRecord(options.phone, options.repId),
      isDraft ? visitApi.getVisitSetting({}) : undefined,
    ])
    const isTaken = !!existing && isNewVisit(existing, state)
    const refuse = () => finish('接访单已创建，不允许重复创建', { pagesBack: 1 })
    if (isDraft && isTaken) return refuse()
    if (isDraftLost && !record.visitId && isPending(existing)) {
      const stored = await findVisit(['0'], options.phone, options.repId)
      // From here on the form edits that record instead of creating a second one.
      if (stored) Object.assign(options, { pageType: 'edit', visitId: (record.visitId = stored.visitId) })
    }
    if (isDraft) return saveZancun(record, state, existing, setting?.data?.autoTurnFlag)
    const saved = await submit(record, isTaken, judgement)
    if (!saved) return refuse()
    saveWithoutForm(() => visitorAiCard(record, saved)).catch(error =>
      reportError('recording binding', error),
    )
    return finish('保存成功', { visitId: saved.visitId, isRefused: judgement?.type === 'invalid' })
  }

  return { toSave, busy }
}
