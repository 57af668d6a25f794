/*
 * Carries out likes, pinning, deletion, copying and editing on the tab that currentIndex points
 * to. Actions that change the server hold on to their tab before the request, since another may be
 * on show when the answer comes, and touch the local list only after success. Edited text comes
 * back separately through takeEdited, which finds its tab by id.
 */
import type { Ref } from 'vue'
import { deleteSummary, likeSummary, pinSummary } from '@/api/summaryApi'
import { useSubmit } from '@/composables/useSubmit'
import { BaseUrlOem } from '@/config/baseUrl'
import { showToast } from '@/platform/dialogs'
import { reportError } from '@/platform/log'
import { pageUrl } from '@/platform/pages'
import { copyText } from '@/platform/share'
import { isUnanswered } from '@/qv-base/http/failure'
import { isOk } from '@/qv-base/http/http'
import { getToken } from '@/qv-base/utils/store'
import { openWebPage } from '@/qv-base/webPages'
import { markdownToPlainText } from '@/utils/markdownToPlainText'
import { analyticsEvents } from '@/utils/qt-analytics'
import { changeLike, isWriting, type RunningTab } from './summaryRules'

const noNetwork = '网络异常，请重试'

/** What a person does with the summary that stands. */
export function useSummaryActions(
  tabs: Ref<RunningTab[]>,
  currentIndex: Ref<number>,
  canEdit: () => boolean,
) {
  // Undefined while the list is empty, so the actions check it before use.
  const current = () => tabs.value.at(currentIndex.value)

  /** Sends, and says what went wrong; returns whether it is done. */
  async function send(request: Promise<{ code: unknown }>, refused: string) {
    // Only an answer with a bad code is turned into a toast; a rejected request passes on to the
    // caller.
    const answer = await request
    if (isOk(answer.code)) return true
    showToast(isUnanswered(answer) ? noNetwork : refused)
    return false
  }
  /** Replaces the tabs. The summary on show stays on show, wherever its tab is now. */
  function arrange(next: RunningTab[]) {
    // Looked up before tabs is replaced, as current() reads the old list. If the tab on show was
    // removed, the index stays but is clamped: deleting the last of three at index 2 gives 1, and
    // an empty list gives 0.
    const place = next.indexOf(current()!)
    tabs.value = next
    currentIndex.value = place < 0 ? Math.max(0, Math.min(currentIndex.value, next.length - 1)) : place
  }
  function refuseWhileWriting(tab: RunningTab) {
    if (isWriting(tab)) showToast('内容还在生成中，请稍后再试')
    return isWriting(tab)
  }

  const { submit: handleLike } = useSubmit(async (number: 1 | -1) => {
    const tab = current()
    if (!tab || refuseWhileWriting(tab)) return
    analyticsEvents.SalesNote[number === 1 ? 'summaryLike' : 'summaryDislike']({ question: tab.question })
    // Copied before the request, so that changeLike starts from the counts at the tap and adds
    // this like once.
    const { like, noLike, likeCount, noLikeCount } = tab
    if (!(await send(likeSummary({ id: tab.id, number }), '操作失败，请重试'))) return
    // A list that was loaded meanwhile may count this like already.
    Object.assign(tab, { like, noLike, likeCount, noLikeCount })
    changeLike(tab, number)
  })

  const { submit: handleTopCurrentTab } = useSubmit(async () => {
    const tab = current()
    if (!tab) return
    if (!tab.id) return showToast('缺少总结ID，无法置顶')
    if (currentIndex.value === 0) return showToast('当前已置顶')
    if (!(await send(pinSummary(tab.id), '置顶失败，请重试'))) return
    // The summaries of another recording may have replaced it meanwhile.
    if (tabs.value.includes(tab)) arrange([tab, ...tabs.value.filter(one => one !== tab)])
    showToast('置顶成功')
  })

  const { submit: deleteCurrentTab } = useSubmit(async () => {
    const tab = current()
    if (!tab || refuseWhileWriting(tab)) return
    // The server never heard of a run that did not start.
    if (tab.id && !(await send(deleteSummary(tab.id), '删除失败，请重试'))) return
    // If the list was replaced during the request, the filter removes nothing and the tab on show
    // stays.
    arrange(tabs.value.filter(one => one !== tab))
    showToast({ title: '删除成功', icon: 'success' })
  })

  async function handleCopyCurrentTabReply() {
    const tab = current()
    const text = markdownToPlainText(tab?.reply ?? '')
    if (!text) return showToast('暂无内容可复制')
    const title = (tab?.question ?? '').trim()
    try {
      await copyText(title ? `${title}\n${text}` : text)
      showToast('复制成功')
    } catch (error) {
      reportError('copy', error)
      showToast('复制失败')
    }
  }

  /** The web editor; it answers by the event "summaryUpdated". */
  function openEditor() {
    const tab = current()
    // The right to edit is checked first, so a person without it gets no toast about writing.
    if (!tab || !canEdit() || refuseWhileWriting(tab)) return
    if (!tab.id) return showToast('无法获取总结ID')
    const url = pageUrl(`${BaseUrlOem.web}/summary`, { id: tab.id, token: getToken() })
    void openWebPage(url, { title: tab.question, configured: true })
  }
  function takeEdited({ id, content }: { id?: unknown; content?: unknown } = {}) {
    // A missing id matches nothing, which spares tabs that have no id yet; comparing as strings
    // lets 12 match "12".
    const tab = id && tabs.value.find(one => String(one.id) === String(id))
    if (tab && typeof content === 'string')
      Object.assign(tab, { highlightingContent: content, reply: content })
  }

  return {
    handleLike,
    handleTopCurrentTab,
    deleteCurrentTab,
    handleCopyCurrentTabReply,
    openEditor,
    takeEdited,
    refuseWhileWriting,
  }
}
