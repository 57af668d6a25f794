/*
 * Puts the sentences of a recording into the shared detail object, where the route's wishes, check
 * hits, flags and remarks then work on them. A load stores the transcript first and only then
 * applies the route, since that step looks sentences up by time and index. Calls to other parts of
 * the page go through detail.commands. Jumps, searches and selections wait until the transcript
 * tab is shown and use the view that was attached last.
 */
import { markRaw, nextTick, watchEffect } from 'vue'
import { getAudioText, getFollowAudioText, getOutsideAudioText, type TranscriptText } from '@/api/audioApi'
import { useLatest } from '@/composables/useLatest'
import { useVoiceDetailEvent } from '@/composables/useVoiceDetailEvent'
import { isOk } from '@/qv-base/http/http'
import { voiceDetailEvents } from '@/utils/customerEvents'
import type { Commands, TranscriptView } from './commands'
import { useVoiceDetail } from './context'
import { isTooShort, markHits, resolveSpeakers } from './transcriptRules'

/** Loads the transcript of the current recording, and what the route and checks lay over it. */
export function useTranscript() {
  const detail = useVoiceDetail()
  const { commands } = detail
  const { begin, invalidate } = useLatest()
  // Switching to another recording outdates a running request, so its late answer can't fill the
  // new recording's transcript.
  detail.onSwitch(invalidate)

  async function fetchAudioBaseText() {
    const isLatest = begin()
    // The request of the first placed kind goes before the built-in ones. Among those, a follow
    // recording is asked for as such even when it is also an outside one.
    const request =
      detail.placed('kinds')[0]?.transcript ??
      (detail.isFollowType ? getFollowAudioText : detail.isOutside ? getOutsideAudioText : getAudioText)
    // With sentences already on the screen the state stays as it is, so neither a reload nor its
    // failure takes the text away.
    const isReload = detail.transcriptInfo.texts.length > 0
    if (!isReload) detail.transcriptState = 'loading'
    const { code, data } = await request(commands.getFetchParams(), {
      isReject: false,
    })
    // This has to come before any write to detail: an older answer must change neither the
    // transcript nor the state.
    if (!isLatest()) return
    if (!isOk(code) || !data) {
      if (!isReload) detail.transcriptState = 'failed'
      return
    }
    // Missing lists become empty ones, so that later code can read their length and map them
    // without a check.
    const transcript = { ...data, talkRatios: data.talkRatios ?? [], texts: data.texts ?? [] }
    const isResolved = detail.isVisitType || detail.isShareType
    // markRaw keeps Vue from making a long list of sentences deeply reactive. A change inside a
    // sentence would therefore go unnoticed, and edits must replace the whole object as
    // replaceTexts does.
    detail.transcriptInfo = markRaw(isResolved ? resolveSpeakers(transcript) : transcript)
    detail.selectedSpeakers = detail.transcriptInfo.talkRatios
    detail.transcriptState = 'ready'
    // An empty transcript is skipped here, which leaves the route's wishes for a later load and
    // lets applyRoute read texts[0].
    if (transcript.texts.length) applyRoute()
  }

  /** What the route asks for goes with the first recording that has sentences, not with each one after it. */
  let isApplied = false
  async function applyRoute() {
    if (isApplied) return
    // Set before the first await, so that a second load finishing meanwhile can't apply the route
    // again.
    isApplied = true
    const { startTime, beginTime, onSearchKey, openShare } = detail.options
    if (beginTime) {
      // The route's value is text, so it is made a number and must equal a sentence's start in
      // milliseconds exactly. Without a match no remark is opened.
      const index = detail.transcriptInfo.texts.findIndex(text => text.beginTime === Number(beginTime))
      if (index >= 0) onComment(detail.transcriptInfo.texts[index], index)
    }
    await nextTick()
    // The route gives milliseconds. The player takes seconds, so '70500' becomes 70.5, while the
    // transcript is sent to 70500 unchanged.
    if (startTime) {
      commands.seekTo(Number(startTime) / 1000)
      commands.transcriptJump(Number(startTime))
    } else if (detail.isShareType) {
      // What comes before the shared passage is not in the transcript.
      commands.seekTo(detail.transcriptInfo.texts[0].beginTime / 1000)
    }
    if (onSearchKey) commands.searchTranscript({ keyword: onSearchKey, startTime: Number(startTime ?? 0) })
    // The tick between opening the download and selecting lets Vue render what the first command
    // changed.
    if (openShare === '1') {
      commands.openShareDownload()
      await nextTick()
      commands.selectSentences({}, true)
    }
  }

  // Builds a new object, because the stored one is raw and writing to its texts would not update
  // the page.
  const replaceTexts = (texts: TranscriptText[]) =>
    (detail.transcriptInfo = markRaw({ ...detail.transcriptInfo, texts }))
  const updateSentence = (index: number, change: Partial<TranscriptText>) =>
    replaceTexts(
      detail.transcriptInfo.texts.map((text, at) => (at === index ? { ...text, ...change } : text)),
    )

  function onAudioCheckHandler(check?: Record<string, any>) {
    detail.showAudioCheck = false
    // A check without hits just closes the popup and leaves the transcript and the earlier check
    // as they are.
    if (!check?.hitItemList?.length) return
    const { texts, search } = markHits(detail.transcriptInfo.texts, check)
    detail.audioCheckDetail = check
    // The marked sentences go in before the search is asked for; the search waits a tick, so the
    // view has received them by then.
    replaceTexts(texts)
    commands.searchTranscript(search)
  }

  // flagInfo is taken out of the sentence and its parts are laid out flat. The name falls back
  // from val to name to nothing: a val of '价格' gives '#提及价格的话术'.
  function onFlag({ flagInfo = {}, ...sentence }: TranscriptText) {
    if (commands.checkOutsideToast()) return
    detail.fragmentAudioList = [
      {
        ...sentence,
        url: detail.audioInfo.fileId.url,
        speechName: `#提及${flagInfo.val ?? flagInfo.name ?? ''}的话术`,
        speechId: flagInfo.id,
        modelId: flagInfo.modelId ?? '',
        hitId: flagInfo.hitId ?? '',
        matches: flagInfo.matches ?? [],
      },
    ]
    commands.pause()
    detail.showFragmentPopup = true
  }

  function onComment(sentence?: TranscriptText, originalIndex = -1) {
    if (commands.checkOutsideToast()) return
    const audioType = detail.options.sourceType
    // Without a sentence, or with one that has no text, the remark starts blank with both times at
    // 0. The index is then -1 unless the caller gave one.
    detail.remarkPopTextObj = sentence?.text
      ? {
          originalIndex,
          text: sentence.text,
          startTime: sentence.beginTime,
          endTime: sentence.endTime,
          commentaryNum: sentence.commentaryNum ?? 0,
          audioType,
          originalName: sentence.userName,
        }
      : { originalIndex, text: '', startTime: 0, endTime: 0, commentaryNum: 0, audioType, originalName: '' }
    detail.showRemark = true
  }

  /** Goes to the transcript first: it may never have been looked at. */
  let shown: TranscriptView | null = null
  async function inView(act: (view: TranscriptView) => void) {
    detail.currentTabIndex = 0
    await nextTick()
    // The view is read after the tick, since the tab change may be what mounts and attaches it. If
    // there is still none, the action is dropped.
    if (shown) act(shown)
  }

  // Worked out again whenever the status, the duration, the type or the number of sentences
  // changes, so the sound and the transcript may arrive in either order.
  watchEffect(() => {
    detail.shortAudio = isTooShort({
      status: detail.audioInfo.status,
      duration: detail.audioInfo.durationInfo.duration,
      sentences: detail.transcriptInfo.texts.length,
      isFollow: detail.isFollowType,
    })
  })

  useVoiceDetailEvent(voiceDetailEvents.voiceOrientation, ({ startTime }) =>
    commands.transcriptJump(Number(startTime)),
  )
  return {
    fetchAudioBaseText,
    updateSentence,
    onAudioCheckHandler,
    onFlag,
    onComment,
    attachTranscript: view => (shown = view),
    // Unlike the commands below, this one doesn't change the tab, and it does nothing when no view
    // is attached.
    followSound: () => shown?.followAgain(),
    transcriptJump: startTime => void inView(view => view.jumpTo(startTime)),
    searchTranscript: request => void inView(view => view.search(request)),
    selectSentences: (modeOptions, all) =>
      void inView(view => {
        view.select(modeOptions)
        if (all) view.onSelectAll()
      }),
  } satisfies Partial<Commands>
}
