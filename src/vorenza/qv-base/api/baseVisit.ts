/*
 * Sends files to the storage service and the user's picture and feedback to two others. An upload
 * goes through `uploadSubAppFile` because it carries a file path, a kind and form fields instead
 * of plain parameters; the kind is image unless the caller names another.
 */
import { vrzEndpoint, vrzServicePrefixes } from '../http/request'
import { uploadSubAppFile } from '../http/upload'

const { basic, alioss, feedback } = vrzServicePrefixes

/** Uploads, the user's own picture and feedback. */
export const baseVisitApi = {
  /** `data` is the stored file's address. */
  updateFile: (path: string, kind = 'image', formData: Record<string, unknown> = {}) =>
    uploadSubAppFile(`${alioss}/minio/upload`, path, kind, formData),
  saveHeadImage: vrzEndpoint('PUT', `${basic}/user/v1/c/user-info`),
  updateSelfAvatar: vrzEndpoint('POST', `${basic}/user/v1/update-self-avatar`),
  getSelfAvatar: vrzEndpoint<{ userAvatar?: string }>('GET', `${basic}/user/v1/c/self-avatar`),
  saveFeedback: vrzEndpoint('POST', `${feedback}/feedback/v1/add-feedback`),
  getFeedback: vrzEndpoint('GET', `${feedback}/feedback/v1/feedback-infos`),
  getFeedbackInfo: vrzEndpoint('GET', `${feedback}/feedback/v1/feedback-of-id`),
}
