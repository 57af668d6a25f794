/*
 * Serves the customer detail page with four jobs: sharing a link to a summary, following toolbar
 * entries that carry a URL, loading the fields behind the copy text, and deciding where a tap on
 * the prediction leads. All four read the customer from the shared detail context and reach other
 * composables through its commands. Slow lookups run through maskedLookup, and when one gives
 * nothing the step ends without a further message. The only state kept here is the list of copy
 * fields and the flag that guards a prediction in progress.
 */
import { computed, ref, shallowRef } from 'vue'
import { getCustomerAudioIds } from '@/api/audioApi'
import { getCopyTagSettings, getCustomerDetail, type CopyField } from '@/api/customerApi'
import { rePredict } from '@/api/customerPortraitApi'
import { getPredictCategories, predictIsSingleRun } from '@/api/customerPredictApi'
import { showToast } from '@/platform/dialogs'
import { reportError } from '@/platform/log'
import { maskedLookup } from '@/platform/masked'
import { openPage, pageUrl } from '@/platform/pages'
import { PhoneError } from '@/platform/phone'
import { failureText } from '@/qv-base/http/failure'
import { resolveConfigParams } from '@/qv-base/utils/config-resolver'
import { openConfiguredPage, openWebPage } from '@/qv-base/webPages'
import { copyTextOf } from '@/qvapp-customer/components/copyText'
import { createSummaryLink } from '@/services/summaryLink'
import { cardValues } from './cardVisibility'
import { useDetail } from './context'
import { summaryBizId, type SummaryShareRequest } from './summaryShare'
import type { ToolbarMenu } from './toolbar/menus'

/** Links to summaries, toolbar entries that are routes, the customer in plain words, and the prediction. */
export function useShareAndRoutes() {
  const detail = useDetail()
  const { commands } = detail

  // recordings

  /** The newest first; undefined after a failure. Asked for at each tap, as one may have been bound since the last. */
  const getVoiceIds = () =>
    getCustomerAudioIds({ vorId: detail.vorId }).then(
      ({ data }) => data?.audioIds ?? [],
      error => void reportError('customer recordings', error),
    )

  // summaries

  async function generateSummaryShareLink(request: SummaryShareRequest): Promise<string> {
    // Both checks throw instead of returning, so handleSummaryShare deals with them in the same
    // place as with a failed request for the link.
    if (!request.summaryId) throw new Error('缺少总结信息')
    const bizId = summaryBizId(request, detail.visitRecord)
    if (!bizId) throw new PhoneError('notAvailable', '当前总结暂不支持链接分享')
    return createSummaryLink({ bizId, summaryId: request.summaryId }, '生成短链失败')
  }

  async function handleSummaryShare(request: SummaryShareRequest) {
    try {
      commands.showSummaryShare(await generateSummaryShareLink(request))
    } catch (thrown) {
      reportError('summary link', thrown)
      showToast(failureText(thrown, '生成分享链接失败'))
    }
  }

  // routes of the toolbar

  function getCurrentVisitTime(): string {
    // Goes from the active track to its nested visit and then to the customer record, with the
    // creation time as the last resort. The || also passes over empty strings, which ?? would
    // keep.
    const track = commands.getActiveTrack()
    const record = detail.vorData
    return track?.visitTime || track?.visit?.visitTime || record?.visitTime || record?.createTime || ''
  }
  const getCurrentVisitId = () => commands.getActiveVisitId() || detail.visitRecord.lastVisitId || ''

  async function getToolbarRouteParams({ type, url }: ToolbarMenu) {
    const longAudioId = detail.visitRecord.longAudioId
    // The recordings are requested only if their id will end up in the URL: the entry is a check,
    // its URL has the placeholder and the visit record has no longAudioId. Otherwise ids is an
    // empty array and costs no request.
    const needsId = type === 'check' && !longAudioId && url?.includes('{cfg_audioId}')
    const ids = needsId ? await maskedLookup(getVoiceIds) : []
    // cfg_audioId has three outcomes: an id, '' when there are no recordings, and undefined when
    // the lookup gave nothing. handleToolbarRoute relies on the difference between the last two.
    // The visit time is encoded because it goes into a URL: '2026-12-26 09:00:00' becomes
    // '2026-12-26%2009%3A00%3A00'.
    return {
      ...cardValues(detail),
      cfg_visitId: getCurrentVisitId(),
      cfg_visitTime: encodeURIComponent(getCurrentVisitTime()),
      cfg_audioId: longAudioId || (ids && (ids[0] ?? '')),
    }
  }

  /** Returns whether the menu was a route, be it one that lacks something. */
  async function handleToolbarRoute(menu: ToolbarMenu): Promise<boolean> {
    if (!menu.isToolbarRoute || !menu.url) return false
    const params = await getToolbarRouteParams(menu)
    const url = resolveConfigParams(menu.url, params)
    // A placeholder that is still in the URL means that a value was lacking, so no page is opened.
    if (/\{cfg_[^}]+\}/.test(url)) {
      // Undefined when the user has left, and after a failed request, which the HTTP layer has shown.
      if (params.cfg_audioId !== undefined) showToast(menu.type === 'check' ? '暂无录音数据' : '接待信息缺失')
    } else if (/^https?:\/\//.test(url))
      await openWebPage(url, { view: 'enIntroWebview', title: menu.title, configured: true })
    else await openConfiguredPage(url)
    return true
  }

  // the customer in plain words

  const copyTagList = shallowRef<CopyField[]>([])
  const copyText = computed(() => copyTextOf(copyTagList.value))
  /** Returns whether it succeeded; the text of the last time stays otherwise. */
  async function getSettingCopyTag(): Promise<boolean> {
    try {
      const { data } = await getCopyTagSettings({ vorId: detail.vorId })
      // Replacing the whole array is what makes the shallowRef renew copyText; a change to an
      // entry in place would go unnoticed. An answer without an array leaves the fields alone and
      // still counts as success.
      if (Array.isArray(data)) copyTagList.value = data
      return true
    } catch (error) {
      reportError('copy fields', error)
      return false
    }
  }

  // the type that the AI expects

  const goToPredict = (categoryId?: string) =>
    openPage(pageUrl('/qvapp-customer/predict/index', { id: detail.vorId, categoryId }))

  async function analyzeTask() {
    try {
      // A failed request is logged and an empty result ends the run, so the prediction page opens
      // only after rePredict has answered.
      if (!(await maskedLookup(() => rePredict({ vorId: detail.vorId })))) return
    } catch (error) {
      return reportError('prediction', error)
    }
    await goToPredict()
  }

  /** The one on file now: a prediction may have ended since the page was loaded. Undefined after a failure. */
  const getPrediction = () =>
    getCustomerDetail(detail.vorId, { token: detail.options.linkToken }).then(
      ({ data }) => data?.predict ?? {},
      error => void reportError('predicted type', error),
    )

  // Turns away a second tap while the first is being worked on. The finally block clears it, so
  // the early returns below need not.
  const isPredicting = ref(false)
  async function handleSuperPortrait() {
    if (isPredicting.value) return
    isPredicting.value = true
    try {
      const categories = await maskedLookup(getPredictCategories)
      if (!categories || categories.error) return
      if (!categories.data?.list?.length)
        return showToast(
          detail.isEarlierLayout ? '请先在PC管理系统中创建客户分类信息' : '请先配置客户分类信息',
        )
      // A failed check does not end the run yet: a category that is already loaded can still be
      // shown, as that starts nothing. Only after that does running.error stop it.
      const running = await maskedLookup(() => predictIsSingleRun({ vorId: detail.vorId }))
      if (!running) return
      if (running.data === true) return void (await goToPredict())
      const categoryId = detail.vorData?.predict?.categoryId
      if (categoryId) return void (await goToPredict(categoryId))
      // A prediction may be running, and a new one would replace it.
      if (running.error) return
      const prediction = await maskedLookup(getPrediction)
      // A customer without a prediction gives {}, which passes; only a failure or a user who has
      // left stops here.
      if (!prediction) return
      if (prediction.categoryId) return void (await goToPredict(prediction.categoryId))
      const phone = await commands.getCustomerPhoneInfo()
      if (!phone) return
      const { internationalAreaCode, phoneReg, missingCount, prefix, suffix } = phone
      const isMainland = internationalAreaCode === '0086'
      // Only a complete, non-virtual number under '0086' is analysed without asking. The others
      // lead to a dialog.
      if (phone.isFull && !phone.isVirtual && isMainland) return void (await analyzeTask())
      const common = {
        missingCount,
        phoneReg,
        confirmText: '确定',
        descText: '请输入真实手机号获取预测信息',
        submitMode: 'confirm' as const,
      }
      // In this branch the number is asked for from scratch, so prefix and suffix are emptied. The
      // other branch hands over the known ends and leaves the missing digits to be filled in.
      if (phone.isVirtual || !isMainland || phone.forceFullInput)
        commands.openSuperPortraitPhoneDialog(
          {
            ...common,
            prefix: '',
            suffix: '',
            forceModify: true,
            showToggle: false,
            blockOriginalVirtual: false,
            emptyText: '请输入真实手机号',
          },
          { internationalAreaCode },
        )
      else
        commands.openSuperPortraitPhoneDialog(
          { ...common, prefix, suffix, forceModify: false, showToggle: true },
          {},
        )
    } finally {
      isPredicting.value = false
    }
  }

  return {
    copyTagList,
    copyText,
    getSettingCopyTag,
    commands: { getVoiceIds, handleSummaryShare, handleToolbarRoute, handleSuperPortrait, analyzeTask },
  }
}
