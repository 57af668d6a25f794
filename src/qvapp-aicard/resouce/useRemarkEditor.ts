import { ref, shallowRef } from 'vue'
import { userScope } from '@/services/scopedStorage'
import { wholeRecording, type RemarkTarget } from './commentAnchor'
import type { ColleagueItem } from './commentApi'
import { asksForColleague, readMentions, tokenOf, withMentions, withoutCutToken } from './mentions'

interface Draft {
  text: string
  atUserList: ColleagueItem[]
}
const noDraft: Draft = { text: '', atUserList: [] }
/** They outlive the page. */
const drafts = new Map<string, Draft>()

/**
 * A comment while it is written: what it is on, its text, and who is mentioned. What was begun on one place waits
 * there until the user comes back to it.
 */
export function useRemarkEditor(audioId: () => string) {
  const target = shallowRef<RemarkTarget>(wholeRecording())
  const text = ref('')
  const atUserList = shallowRef<ColleagueItem[]>([])
  const pickerOpen = ref(false)
  /** Of the latest pick: these go as a whole when they are deleted. */
  let tokens: string[] = []

  const placeOf = ({ startTime, text }: RemarkTarget) => `${userScope()} ${audioId()} ${startTime} ${text}`

  function write(draft: Draft) {
    text.value = draft.text
    atUserList.value = draft.atUserList
    tokens = []
  }
  function begin(on: RemarkTarget) {
    const place = placeOf(on)
    target.value = on
    write(drafts.get(place) ?? noDraft)
    drafts.delete(place)
  }
  function keep() {
    if (text.value.trim())
      drafts.set(placeOf(target.value), { text: text.value, atUserList: atUserList.value })
  }
  /**
   * Returns what to call once the comment is saved. The next one is then on the whole recording, unless it has been
   * begun already.
   */
  function sending() {
    const place = placeOf(target.value)
    const sent = text.value
    return () => {
      if (drafts.get(place)?.text === sent) drafts.delete(place)
      if (place !== placeOf(target.value) || text.value !== sent) return
      target.value = wholeRecording(target.value.audioType)
      write(noDraft)
    }
  }

  function typed(now: string) {
    pickerOpen.value = now.length > text.value.length && asksForColleague(now)
    text.value = withoutCutToken(text.value, now, tokens)
  }
  function mention(users: readonly ColleagueItem[]) {
    const known = new Set(atUserList.value.map(({ userId }) => userId))
    atUserList.value = [...atUserList.value, ...users.filter(({ userId }) => !known.has(userId))]
    text.value = withMentions(text.value, users)
    tokens = users.map(tokenOf)
  }
  function reply(on: RemarkTarget, to: ColleagueItem) {
    target.value = on
    mention([to])
  }

  return {
    target,
    text,
    pickerOpen,
    begin,
    keep,
    sending,
    typed,
    mention,
    reply,
    read: () => readMentions(text.value, atUserList.value),
  }
}
