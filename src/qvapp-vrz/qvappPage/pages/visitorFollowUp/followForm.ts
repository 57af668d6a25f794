import { failureText } from '@/qv-base/http/failure'
import { type CustomFieldGroup, fieldFormat } from '@/qvapp-vrz/components/customFromItem/fields'
import { customerCenterApi } from '@/qvapp-vrz/util/api/customerCenter'
import { runningVisits } from '@/qvapp-vrz/util/api/visit'
import type { VisitListItem } from '@/qvapp-vrz/util/api/visitRecords'
import { visitVoiceApi } from '@/qvapp-vrz/util/api/visitVoice'
import { customerFollows, followOnce } from '@/qvapp-vrz/util/followOnce'
import { sameId } from '@/utils/ids'
import { isClientFailure } from '@/vorenza/qv-base/http/request'
import { getAuthConfig } from '@/vorenza/qv-base/utils/storage'

export type FollowQuery = Record<string, string | undefined>

const withVisit = 30
const withoutVisit = 32
export type FollowType = typeof withVisit | typeof withoutVisit

/** Only an enquiry without a visit gets the shorter form, unless the user says that the customer came. */
export const followTypeOf = ({ visitId, cusStatus }: FollowQuery, chosenKey?: unknown): FollowType =>
  visitId || cusStatus !== '20' || Number(chosenKey) === withVisit ? withVisit : withoutVisit

/** The badge recorded the visit, but the recording has not reached the visit yet, and nor have its tags. */
async function awaitsRecording({ source, visitId }: FollowQuery) {
  if (source !== '1' || !getAuthConfig().aiVoiceCard?.sn) return false
  const recorded = await visitVoiceApi.getVisitRecordList({ receptionId: visitId })
  if (!recorded.data?.length) return false
  const bound = await customerCenterApi.visitRecordList({ visitId }).catch(() => undefined)
  return !bound?.data?.length
}

/** Both forms, so that a change of the follow type needs no request. The server may refuse the one not shown first. */
export async function loadFollowForms(query: FollowQuery) {
  const { cusId = '', oppId = '', visitId = '', phone = '', repId = '', pageType: type } = query
  const params = { cusId, oppId, visitId, phone, repId, type }
  const first = followTypeOf(query)
  async function load(followType: FollowType): Promise<CustomFieldGroup[] | undefined> {
    try {
      const { data } = await customerCenterApi.getFollowupDetail(
        followType === withVisit ? params : { ...params, followType },
      )
      return data?.form ?? []
    } catch (error) {
      // The user may change an enquiry to a visit, so a lost answer for that form fails the load, too.
      if (followType === first || (first === withoutVisit && isClientFailure(error as object))) throw error
    }
  }
  const [long, short, hidesTags] = await Promise.all([
    load(withVisit),
    load(withoutVisit),
    awaitsRecording(query),
  ])
  const prepare = (form?: CustomFieldGroup[]) =>
    form?.map(group => ({
      ...group,
      data: (group.data ?? []).filter(field => !hidesTags || Number(field.fieldFormat) !== fieldFormat.tag),
    }))
  return { [withVisit]: prepare(long), [withoutVisit]: prepare(short) }
}

/** A completed visit no longer runs. The badge stops unless it records another one. */
export async function findCompletion({ visitId, recordStatus }: Partial<VisitListItem>) {
  const running = await runningVisits(50)
  if (running.some(visit => sameId(visit.visitId, visitId))) return
  const uploadVoice = !!Number(recordStatus) && !running.some(visit => Number(visit.recordStatus))
  return { data: { uploadVoice } }
}

/** Returns the save: it resolves to the text of the failed step, or to '' once all is saved. */
export function followSaver(query: FollowQuery, onCompleted: (event: object) => void) {
  const { oppId, cusId, visitId, pendingComplete, recordStatus } = query
  // The main customer of a joint group can be followed up in place of the one who came.
  const openVisitId = query.jointVisitId ?? visitId
  const saveFollow = followOnce(customerCenterApi.saveFollow, () => customerFollows({ oppId, cusId }))
  // A visit can be completed only once, so a retry after a failed save skips that step.
  let mustComplete = pendingComplete === '1' && !!openVisitId
  return async (data: CustomFieldGroup[], fieldfollowType: FollowType) => {
    if (mustComplete) {
      // The server refuses a visit that is completed already, and after a lost answer it may be.
      let failure: unknown
      const response = await customerCenterApi
        .visitComplete({ visitId: openVisitId })
        .catch(error => {
          failure = error
          return findCompletion({ visitId: openVisitId, recordStatus })
        })
        .catch(() => undefined)
      if (!response) return failureText(failure, '接待完成失败')
      mustComplete = false
      onCompleted({ uploadVoice: response.data?.uploadVoice, visitId: openVisitId, recordStatus })
    }
    const subject = visitId ? { from: 'sign', visitId } : { from: 'cus', cusId }
    return saveFollow({ oppId, data, fieldfollowType, ...subject }).then(
      () => '',
      error => failureText(error, '保存失败'),
    )
  }
}
