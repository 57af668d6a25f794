/** A recording in whose text the keyword stands, cut into the lines that the card shows. */
import type { NoteTextHit } from '@/api/searchApi'
import { formatRecentTime } from '@/utils/date'
import { formatDurationText } from '@/utils/duration'
import { buildHighlightSegments, type TextSegment } from '@/utils/highlight'
import { faceOfGender, pictureOf } from '@/utils/pictures'
import { normalizeRecording } from './normalize'

interface TextLine {
  /**
   * 'active' marks a piece that matches the keyword; ordinary text has the empty type.
   */
  type: 'active' | ''
  text: string
}
const typed = ({ text, active }: TextSegment): TextLine => ({ type: active ? 'active' : '', text })

/**
 * Takes the names and lists from `normalizeRecording` and cuts each line at the keyword with
 * `buildHighlightSegments`. The picture is the first one present of the hit's own, that of the
 * first visiting customer and the face for the gender.
 */
export function prepareTextHit(hit: NoteTextHit, searchKey: string) {
  const recording = normalizeRecording(hit)
  const [customer] = recording.visitCustomerList ?? []
  // Plain strings become lines without a `beginTime`, so the code below handles one shape. A
  // missing list gives no lines.
  const texts = (hit.textList ?? []).map(line => (typeof line === 'string' ? { text: line } : line))
  return {
    id: recording.id,
    startTimeText: formatRecentTime(hit.startTime),
    durationText: formatDurationText(hit.duration),
    userHeadUrl: hit.userHeadUrl,
    splitTextList: texts.map(({ text, beginTime }) => ({
      beginTime,
      tidyTexts: buildHighlightSegments(text, searchKey).map(typed),
    })),
    userList: recording.userList?.length && hit.visitId ? recording.userList : [],
    customer: {
      avatar: hit.customerAvatar || pictureOf(customer?.avatar) || faceOfGender(hit.customerGender),
      text: recording.customerDisplay,
    },
  }
}
