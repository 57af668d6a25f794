import { computed, ref, shallowReactive, shallowRef } from 'vue'
import { events } from '@/platform/events'
import { userScope } from '@/services/scopedStorage'
import { wholeRecording, type RemarkTarget } from './commentAnchor'
import type { ColleagueItem } from './commentApi'
import {
  asksForColleague,
  readMentions,
  tokenOf,
  withMentions,
  withoutAsking,
  withoutCutToken,
} from './mentions'

interface Draft {
  text: string
  atUserList: ColleagueItem[]
  /** Mentions from the latest pick; deleting a part of one deletes it whole. */
  tokens: string[]
}
const noDraft: Draft = { text: '', atUserList: [], tokens: [] }
/** Drafts by user and place; they outlive the page. */
const drafts = shallowReactive(new Map<string, Draft>())
events.on('draftsCleared', isOwn => [...drafts.keys()].filter(isOwn).forEach(key => drafts.delete(key)))

/**
 * A comment while it is written: what it is on, its text, and who is mentioned. What was begun on one place waits
 * there until the user comes back to it.
 */
export function useRemarkEditor(audioId: () => string) {
  const owner = userScope()
  const target = shallowRef<RemarkTarget>(wholeRecording())
  const pickerOpen = ref(false)
  const placeOf = ({ startTime, text }: RemarkTarget) => `${owner} ${audioId()} ${startTime} ${text}`
  const place = computed(() => placeOf(target.value))
  const draft = computed({
    get: () => drafts.get(place.value) ?? noDraft,
    set: now => void drafts.set(place.value, now),
  })
  const text = computed(() => draft.value.text)

  /** Turns to another place and takes along what is typed, unless something has been begun there already. */
  function move(on: RemarkTarget) {
    if (text.value && !drafts.get(placeOf(on))?.text) {
      const moved = draft.value
      drafts.delete(place.value)
      drafts.set(placeOf(on), moved)
    }
    target.value = on
  }
  /**
   * Returns what to call once the comment is saved. The next one is then on the whole recording, unless it has been
   * begun already.
   */
  function sending() {
    const sentOn = place.value
    const sent = text.value
    return () => {
      if (drafts.get(sentOn)?.text !== sent) return
      drafts.delete(sentOn)
      if (place.value === sentOn) target.value = wholeRecording(target.value.audioType)
    }
  }

  function typed(now: string) {
    const { text, tokens } = draft.value
    pickerOpen.value = now.length > text.length && asksForColleague(now)
    draft.value = { ...draft.value, text: withoutCutToken(text, now, tokens) }
  }
  function mention(users: readonly ColleagueItem[]) {
    const { text, atUserList } = draft.value
    // A colleague who was deleted from the text must not be taken for a namesake who is picked now.
    const named = readMentions(withoutAsking(text), atUserList).toUserIds
    const others = users.filter(({ userId }) => !named.includes(userId))
    draft.value = {
      text: withMentions(text, users),
      atUserList: [...atUserList.filter(({ userId }) => named.includes(userId)), ...others],
      tokens: users.map(tokenOf),
    }
  }
  function reply(on: RemarkTarget, to: ColleagueItem) {
    move(on)
    mention([to])
  }

  return {
    target,
    text,
    pickerOpen,
    move,
    sending,
    typed,
    mention,
    reply,
    read: () => readMentions(draft.value.text, draft.value.atUserList),
  }
}
