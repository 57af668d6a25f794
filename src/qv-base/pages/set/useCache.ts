/** The files that the app keeps only for a while: how much they take, and getting rid of them. */
import { ref } from 'vue'
import { ask, showToast } from '@/platform/dialogs'
import { cacheSize, clearCache as clearFiles } from '@/platform/files'
import { reportError } from '@/platform/log'
import { masked } from '@/platform/masked'
import { sizeText } from '@/utils/numberText'
import { sleep } from '../../utils/tools'

export function useCache() {
  const size = ref('')
  /** undefined where the platform keeps no cache. */
  const measure = async () => {
    const bytes = await cacheSize().catch(() => undefined)
    size.value = bytes === undefined ? '' : sizeText(bytes)
    return bytes
  }

  async function clearCache() {
    if ((await measure()) === undefined) return
    try {
      await masked('清理中', async () => {
        await sleep(1000)
        await clearFiles()
      })
    } catch (error) {
      return reportError('cache', error)
    }
    await measure()
    showToast({ title: '清理成功', icon: 'success' })
  }

  async function showClearCache() {
    const content = '将清除临时图片和文件，客户资料与待上传的录音不受影响'
    if (await ask({ title: '清理缓存', content, confirmText: '清理' })) await clearCache()
  }
  return { size, measure, showClearCache }
}
