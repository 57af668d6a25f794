/*
 * Uploads a feedback's files in parts and posts the feedback itself, with the preview address
 * standing for each uploaded file.
 */
import type { FeedbackRecord } from '@/components/form/feedback/FeedbackForm.vue'
import { isOk, POST } from '@/qv-base/http/http'
import { uploadFileInParts } from '@/qv-base/utils/sliceFile'

export async function uploadFeedbackFile({ path, name }: { path: string; name: string }): Promise<string> {
  const answer = await uploadFileInParts({ filePath: path, fileName: name })
  // A success code without data is thrown as well, since there is no address to return.
  if (!isOk(answer.code) || !answer.data) throw answer
  return answer.data.previewUrl
}

export const saveFeedback = (params: FeedbackRecord) =>
  POST({ url: '/vazaviv-feedback/feedback/v1/add-feedback', params, isFormatParams: true })
