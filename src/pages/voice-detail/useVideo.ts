/*
 * Decides whether a recording offers video, loads the cameras for it and opens or closes the
 * picture on a tap. The flag from the recording or its card counts first, and the camera list
 * stands in where there is none. The list is fetched ahead of the tap, and how that went is kept
 * so that the tap can explain it or try again.
 */
import { computed, ref, shallowRef, watch } from 'vue'
import { failureText } from '@/qv-base/http/failure'
import { showToast } from '@/platform/dialogs'
import { systemInfo } from '@/platform/system'
import { getVideoDevices, type VideoDevice } from './api'
import { useVoiceDetail } from './context'

const badDevices = '设备配置异常，请联系Halvetta运营人员'
const badConfiguration = '3122500'

/** The cameras of the sales office, and whether their picture is shown. */
export function useVideo() {
  const detail = useVoiceDetail()
  const caseList = shallowRef<VideoDevice[]>([])
  const caseListLoading = ref(false)
  /** Shown only to who opens the video. */
  let caseError = ''
  let isListMissing = false

  // A true on the recording wins, otherwise the card's flag counts if it has one. With neither the
  // result is not a boolean, which is what goesByDevices looks for.
  const hasVideo = computed(
    () => detail.audioInfo.hasVideo || (detail.visitCard.hasVideo ?? detail.audioInfo.hasVideo),
  )
  /** Where the server sends no flag, a reception has video when the project has cameras. */
  const goesByDevices = computed(
    () =>
      !detail.isOutside &&
      (detail.isVisitType || detail.isAiReceptionType) &&
      typeof hasVideo.value !== 'boolean',
  )
  const isVideoAuth = computed(
    () => !detail.isOutside && (goesByDevices.value ? caseList.value.length > 0 : Boolean(hasVideo.value)),
  )

  async function getCaseList() {
    caseListLoading.value = true
    caseError = ''
    isListMissing = false
    try {
      caseList.value = (await getVideoDevices()).data ?? []
    } catch (error) {
      const { code } = error as { code?: unknown }
      // The code may be a number or a string, hence the String. This failure is kept for the tap,
      // while any other one marks the list as missing so that the tap asks again.
      if (String(code) === badConfiguration) caseError = failureText(error, badDevices)
      else {
        isListMissing = true
        // When the cameras themselves decide, video is not offered yet at this point, and the
        // failure stays silent.
        if (isVideoAuth.value) showToast(failureText(error, '获取案场列表失败'))
      }
    } finally {
      caseListLoading.value = false
    }
  }
  // Without a flag the request waits for videoFetched. A list that already has cameras is not
  // fetched again.
  watch(
    () => isVideoAuth.value || (goesByDevices.value && detail.videoFetched),
    isWanted => isWanted && !caseList.value.length && void getCaseList(),
    { immediate: true },
  )

  async function handleOpenVideo() {
    if (systemInfo().platform === 'harmonyos')
      return showToast({ title: '当前系统暂不支持视频功能', duration: 2000 })
    if (detail.commands.checkOutsideToast()) return
    if (!detail.videoFetched || caseListLoading.value) return showToast('加载中')
    // The tap is also the next try.
    if (isListMissing) await getCaseList()
    // The new try has failed as well, so the picture stays as it was.
    if (isListMissing) return
    // This happens when the flag promises video but no cameras came, as the other route needs a
    // camera to offer it at all.
    if (isVideoAuth.value && !caseList.value.length) return showToast(caseError || badDevices)
    detail.openVideo = !detail.openVideo
  }
  return { isVideoAuth, caseList, handleOpenVideo }
}
