import { useSubmit } from '@/composables/useSubmit'
import { ask, showLoading, showToast } from '@/platform/dialogs'
import { reportError } from '@/platform/log'
import { isOk } from '@/qv-base/http/http'
import type { CustomFieldGroup } from '@/qvapp-vrz/components/customFromItem/fields'
import { checkCustomForm } from '@/qvapp-vrz/components/customFromItem/formCheck'
import { customerCenterApi } from '@/qvapp-vrz/util/api/customerCenter'
import { visitApi } from '@/qvapp-vrz/util/api/visit'
import type { VisitPhoneRecord } from '@/qvapp-vrz/util/api/visitRecords'
import { visitVoiceApi } from '@/qvapp-vrz/util/api/visitVoice'
import { isClosedVisit } from '@/qvapp-vrz/util/visitStatus'
import { getCurrentIdsSync, getSessionUser } from '@/vorenza/qv-base/utils/gutils'
import { getAuthConfig } from '@/vorenza/qv-base/utils/storage'
import { findPhoneRecord } from '../../util/visitRequests'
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
  /** The page is finished. */
  done(result: Ending): void
}

function refuse(message: string) {
  showToast(message)
  return false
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

/** One save at a time, drafts included; after a success no further one. */
export function useSaveVisit(host: Host) {
  let hide: (() => void) | undefined
  const showSaving = () => void (hide = showLoading({ title: '保存中', mask: true }))

  function finish(message: string, submitted?: Omit<Ending, 'pagesBack'>) {
    showToast(message)
    host.done({ pagesBack: Number(host.visit().state.options.delta) || 1, ...submitted })
    return true
  }

  async function saveZancun(record: VisitRecord, { options }: VisitState, autoTurnFlag?: boolean) {
    if (autoTurnFlag) {
      hide?.()
      const content = '自动排班时暂存顾问并不是最终接待顾问,处理接访单时将重新确认'
      if (!(await ask({ title: '提示', content, showCancel: false }))) return false
      showSaving()
    }
    const isUpdate = options.pageType === 'edit'
    if (isUpdate && !record.visitId) return refuse('暂存必须有接访单号')
    const send = isUpdate ? customerCenterApi.postCrmVisitBeingUpdate : customerCenterApi.postCrmVisitBeingAdd
    return isOk((await send(draftRecord(record, options))).code) && finish('暂存成功')
  }

  async function save(isDraft: boolean, judgement?: ChannelJudgement) {
    const { state, groups } = host.visit()
    const { options } = state
    if (options.pageType === 'detail') return false
    const problem = checkCustomForm(groups, { creditCode: true })
    if (problem) return refuse(problem.message)
    const record = buildVisitRecord(state, groups, {
      tenantId: getSessionUser().tenantId,
      estateId: getCurrentIdsSync().estateId,
    })
    if (!isDraft && !record.saleId) return refuse('请选择置业顾问')
    if (!isDraft && !judgement && state.repInfo && ['1', 'true'].includes(options.ruleJudgment ?? '')) {
      host.askJudgement()
      return false
    }

    showSaving()
    const [existing, setting] = await Promise.all([
      findPhoneRecord(options.phone, options.repId),
      isDraft ? visitApi.getVisitSetting({}) : undefined,
    ])
    if (existing && isNewVisit(existing, state)) {
      showToast('接访单已创建，不允许重复创建')
      host.done({ pagesBack: 1 })
      return true
    }
    if (isDraft) return saveZancun(record, state, setting?.data?.autoTurnFlag)
    const saved = (await visitApi.postCrmVisitAdd(submitRecord(record, options, judgement))).data ?? {}
    visitorAiCard(record, saved).catch(error => reportError('recording binding', error))
    return finish('保存成功', { visitId: saved.visitId, isRefused: judgement?.type === 'invalid' })
  }

  const { submit: toSave, busy } = useSubmit(
    (isDraft: boolean, judgement?: ChannelJudgement) => save(isDraft, judgement).finally(() => hide?.()),
    { once: true },
  )
  return { toSave, busy }
}
