import { isForUsers } from '@/qv-base/http/failure'
import { firstText, type LooseRecord } from '@/utils/looseFields'
import { uploadWorkspaceFile } from './clawApi'
import { kindOfName, nameInPath, normalizeClawAttachment } from './clawAttachment'
import { fileNotSendable } from './clawError'
import { checkAnswer } from './clawRequest'

const uploadFailed = '附件上传失败'
const tooLarge = '聊天附件不能超过 20 MB'
const sizeLimit = 20 * 1024 * 1024

const commonFailures = ['500', 'INTERNAL_ERROR', '系统异常', '服务器内部错误']
const codeTexts = new Map([
  ['FILE_EMPTY', '不能上传空文件'],
  ['FILE_TYPE_NOT_ALLOWED', '暂不支持该文件类型'],
  ['FILE_QUOTA_EXCEEDED', '文件空间不足，请清理后重试'],
  ['FILE_TOO_LARGE', tooLarge],
  ['FILE_TOO_LARGE_FOR_CHAT', tooLarge],
  ['FILE_QODER_TOO_LARGE', tooLarge],
  ['FILE_SEND_FAILED', fileNotSendable],
])

export function uploadFailureText(failure: unknown): string {
  const code = firstText(failure, 'code', 'data.code', 'response.data.code').toUpperCase()
  const message = firstText(
    failure,
    'message',
    'msg',
    'data.msg',
    'data.message',
    'response.data.msg',
    'response.data.message',
  )
  if (commonFailures.includes(code) || commonFailures.includes(message))
    return '上传服务暂时不可用，请稍后重试'
  if (codeTexts.has(code)) return codeTexts.get(code)!
  if (code.startsWith('FILE_QODER_')) return fileNotSendable
  return isForUsers(message) ? message : uploadFailed
}

/** Rejects with an error whose message is the text to show. */
export async function uploadChatAttachment(picked: LooseRecord, projectId: string) {
  const entry = picked.sourceFile ?? picked
  const filePath = firstText(entry, 'path', 'tempFilePath', 'uri')
  const name = firstText(entry, 'name') || nameInPath(filePath) || '未命名文件'
  const size = Number(firstText(entry, 'size') || NaN)
  if (!filePath) throw new Error('未获取到本地文件路径')
  if (size > sizeLimit) throw new Error(tooLarge)
  if (size === 0) throw new Error(codeTexts.get('FILE_EMPTY'))
  if (!projectId) throw new Error('请先选择项目')

  const file = await uploadWorkspaceFile({
    filePath,
    projectId,
    chatUpload: true,
    conflictPolicy: 'AUTO_RENAME',
    // A weak network sends 15 kB a second.
    timeout: 60_000 + (size || 0) / 15,
  })
    .then(answer => checkAnswer(answer, uploadFailed))
    .catch(cause => Promise.reject(new Error(uploadFailureText(cause), { cause })))
  if (!file?.id) throw new Error('上传响应缺少文件 ID')
  const type = file.mimeType || firstText(entry, 'type', 'mimeType') || kindOfName(name) || 'file'
  return normalizeClawAttachment({ id: file.id, name: file.name || name, type, size: file.size })!
}
