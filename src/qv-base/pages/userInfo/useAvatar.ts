import { hideLoading, showLoading, showToast } from '@/platform/dialogs'
import { reportError } from '@/platform/log'
import { choosePictures } from '@/platform/media'
import { isOk } from '../../http/http'
import { updateAvatar } from '../../http/interfaces/saas'
import { uploadFileInParts } from '../../utils/sliceFile'
import type { UserRecord } from '../../utils/store'

const largest = 10 * 1024 * 1024
const crop = { width: 1600, height: 1600, quality: 100 }

/** Lets the user choose a picture and makes it theirs; answers the new record, nothing when they keep the old one. */
export async function chooseAvatar(): Promise<UserRecord | undefined> {
  const [picture] = await choosePictures({ count: 1, from: 'both', crop }).catch(error => {
    reportError('avatar', error)
    return []
  })
  if (!picture) return undefined
  if (picture.size > largest) {
    showToast({ title: '上传文件大小不能超过10M', icon: 'none' })
    return undefined
  }
  let problem = ''
  showLoading({ mask: true })
  try {
    const { code, data, msg } = await uploadFileInParts({ filePath: picture.path })
    if (!isOk(code) || !data) problem = msg || '上传失败'
    else {
      const answer = await updateAvatar({ avatar: data.id })
      if (isOk(answer.code)) return answer.data
    }
  } catch (error) {
    reportError('avatar', error)
  } finally {
    hideLoading()
    if (problem) showToast({ title: problem, icon: 'none' })
  }
  return undefined
}
