import { ref } from 'vue'
import { bindResultStatus, bindSources, hasInterflowBadge, type BindResult } from '@/api/virtualVisit'
import { useLatest } from '@/composables/useLatest'
import { useReread } from '@/composables/useReread'
import { pageDone, stay, useSave } from '@/composables/useSave'
import { useSubmit } from '@/composables/useSubmit'
import { showToast } from '@/platform/dialogs'
import { reportError } from '@/platform/log'
import { masked } from '@/platform/masked'
import { goBack, pageStack, replacePage } from '@/platform/pages'
import { failureText, isUnanswered } from '@/qv-base/http/failure'
import { getTenantEstateList } from '@/qv-base/http/interfaces/project'
import { enterProject, type SessionPlace } from '@/qv-base/session'
import { setOffLinePushData } from '@/qv-base/utils/globalData'
import { getEstateInfoSync } from '@/qv-base/utils/store'
import { redirectToHome } from '@/qv-base/utils/tools'
import { bindBadge, checkBind, getBindDetails, takeOverBadge, type BindCheck, type BindDetails } from './api'

export type BindStatus = BindResult | 'INPUT_BIND' | 'NO_DEVICE' | 'NO_ANSWER' | 'BIND_NAME' | 'SUCCESS'

const receptionRoute = '/qvapp-aicard/receive/index'
const logged = (what: string) => (error: unknown) => void reportError(what, error)

export const leave = () => (pageStack().length > 1 ? goBack() : redirectToHome())

/** Takes a badge number from the server's check to the binding. */
export function useBadgeBind() {
  const checks = useLatest()
  /** No view for a state that the app doesn't know. */
  const bindStatus = ref<BindStatus | undefined>('BIND_INFO')
  const deviceId = ref('')
  const deviceInfo = ref<BindDetails>({})
  /** Whether it is an interflow badge; undefined until the server has said so. */
  const isHuTong = ref<boolean>()
  const message = ref('')
  const switchInfo = ref<SessionPlace>()
  const isChecking = ref(false)
  let source = ''

  const params = () => ({
    deviceNo: deviceId.value,
    source: bindSources[source],
    estateId: getEstateInfoSync().id,
  })

  /** Returns false when the server has no such badge. */
  function showDetails(details?: BindDetails | null) {
    const hasInterflow = Number(details?.hasInterflow) || 0
    isHuTong.value ??= hasInterflow === 1
    deviceInfo.value = { ...details, hasInterflow: isHuTong.value ? hasInterflow : 0 }
    return !!details?.deviceNo
  }

  async function placeOf({ tenantId = '', estateId = '' }: BindCheck) {
    const tenant = (await getTenantEstateList()).data?.find(one => String(one.tenantId) === String(tenantId))
    const isOwn = tenant?.estateList?.some(
      one => String(one.estateId) === String(estateId) && Number(one.enable) === 1,
    )
    return isOwn ? { tenantId, estateId } : undefined
  }

  async function statusOf(isLatest: () => boolean): Promise<BindStatus | undefined> {
    const answer = (await checkBind(params())).data ?? {}
    if (!isLatest()) return
    const status = bindResultStatus[Number(answer.deviceStatus)]
    const isKnown = status === 'BIND_INFO' || status === 'THE_SAME'
    const [interflow, place, details] = await Promise.all([
      hasInterflowBadge({ deviceNo: deviceId.value }).catch(logged('interflow check')),
      status === 'NO_DIFFERENT' ? placeOf(answer).catch(logged('projects')) : undefined,
      isKnown ? getBindDetails(params()).catch(logged('badge details')) : undefined,
    ])
    if (!isLatest()) return
    message.value = answer.message ?? ''
    isHuTong.value = interflow && interflow.data === true
    switchInfo.value = place
    return details && !showDetails(details.data) ? 'NO_DEVICE' : status
  }

  async function check(sn: string, from = source) {
    deviceId.value = sn.trim()
    source = from
    const isLatest = checks.begin()
    if (!deviceId.value) {
      bindStatus.value = 'INPUT_BIND'
      isChecking.value = false
      return showToast('设备ID不能为空')
    }
    deviceInfo.value = {}
    message.value = ''
    isChecking.value = true
    const status = await masked('查询中...', () => statusOf(isLatest), { taps: true }).catch(error => {
      if (isLatest()) message.value = failureText(error, '')
      return isUnanswered(error) ? 'NO_ANSWER' : 'NO_DEVICE'
    })
    if (!isLatest()) return
    bindStatus.value = status
    isChecking.value = false
  }
  useReread(async () => {
    if (!deviceId.value || isChecking.value || bindStatus.value === 'SUCCESS') return
    const isLatest = checks.begin()
    const status = await statusOf(isLatest)
    if (isLatest()) bindStatus.value = status
  })

  const { save: bindDevice, busy: isBinding } = useSave(async (userName?: string) => {
    const { hasInterflow } = deviceInfo.value
    const isLatest = checks.begin()
    try {
      await masked('绑定中...', () => bindBadge({ ...params(), userName, hasInterflow }))
    } catch (error) {
      return showToast(failureText(error, '绑定失败，请重试'))
    }
    showToast({ title: '换绑成功', icon: 'success' })
    // Another badge may have been touched meanwhile.
    if (!isLatest()) return stay
    if (isHuTong.value && hasInterflow === 1) return pageDone(() => replacePage(receptionRoute))
    bindStatus.value = 'SUCCESS'
    return stay
  })

  function handleConfirmBind() {
    const { userId, hasCompletion, userName } = deviceInfo.value
    if (bindStatus.value === 'THE_SAME') return isHuTong.value ? replacePage(receptionRoute) : leave()
    if (userId && Number(hasCompletion) === 1 && userName) bindStatus.value = 'BIND_NAME'
    else return bindDevice(userName)
  }

  const { submit: handleAlreadyBind } = useSubmit(async () => {
    const isLatest = checks.begin()
    await masked('加载中...', async () => {
      await takeOverBadge(params())
      if (!isLatest()) return
      const details = await getBindDetails(params()).catch(logged('badge details'))
      if (isLatest()) bindStatus.value = details && !showDetails(details.data) ? 'NO_DEVICE' : 'BIND_INFO'
    })
  })

  /** The session is rebuilt in the badge's project, and the stored jump opens this page again there. */
  const { submit: handleSwitchTenantAndEstate, busy: isSwitching } = useSubmit(async () => {
    if (!switchInfo.value) return
    const jump = { p: { sn: deviceId.value, source }, path: '/qv-base/pages/nfc/nfcTransfer', action: 'open' }
    setOffLinePushData({ code: '0', data: { notification: JSON.stringify(jump) } })
    if (!(await enterProject(switchInfo.value))) setOffLinePushData({})
  })

  function toggleRecording() {
    if (isHuTong.value) deviceInfo.value.hasInterflow = deviceInfo.value.hasInterflow === 1 ? 0 : 1
    else showToast('非互通版不能勾选')
  }

  return {
    bindStatus,
    deviceId,
    deviceInfo,
    message,
    switchInfo,
    isChecking,
    isBinding,
    isSwitching,
    check,
    bindDevice,
    handleConfirmBind,
    handleAlreadyBind,
    handleSwitchTenantAndEstate,
    toggleRecording,
  }
}
