import type { FeedbackRecord } from '@/components/form/feedback/FeedbackForm.vue'
import { listOf } from '@/qv-base/http/dataOf'
import { GET, isOk, POST } from '@/qv-base/http/http'
import { sentOnce } from '@/qv-base/http/sentOnce'
import { uploadFileInParts } from '@/qv-base/utils/sliceFile'

export async function uploadFeedbackFile({ path, name }: { path: string; name: string }): Promise<string> {
  const answer = await uploadFileInParts({ filePath: path, fileName: name })
  if (!isOk(answer.code) || !answer.data) throw answer
  return answer.data.previewUrl
}

const service = '/vazaviv-feedback/feedback/v1'

/** The same words may have been sent before, but each upload has an address of its own. */
export const saveFeedback = sentOnce(
  (params: FeedbackRecord) => POST({ url: `${service}/add-feedback`, params }),
  async (_, { feedbackDescribe, addFeedBackDetailReq }) => {
    const { data } = await GET({ url: `${service}/feedback-infos`, params: { pageNo: 1, pageSize: 10 } })
    const found = listOf<{ feedbackId: string; feedbackDescribe?: string }>(data?.data).find(
      one => one.feedbackDescribe === feedbackDescribe,
    )
    if (!found) return false
    const detail = await GET({
      url: `${service}/feedback-of-id`,
      params: { feedbackId: found.feedbackId },
    })
    const stored = listOf<{ fileUrl: string }>(detail.data?.feedBackDetails).map(({ fileUrl }) => fileUrl)
    return addFeedBackDetailReq.every(({ fileUrl }) => stored.includes(fileUrl))
  },
)
