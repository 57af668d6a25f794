/*
 * Exercises the journey rules as plain functions, mostly through tables of input and expected
 * result. The cases follow an answer from the server through its filtering, the choice of a chip
 * and the live state, to follow-ups and entries behind a shared link. Many rows satisfy several
 * conditions at once and so pin down which one wins.
 */
import { expect, it } from 'vitest'
import type { JourneyVisit } from '@/api/customerPortraitApi'
import { followEventMeta, liveState, readJourney, sliceOfItem, statusChip, visitOfEntry } from './travelRules'

// Either count at -1 hides a reception, so `items` is empty and `every` holds for it. The last id
// is '1' because the later reception has none. A follow-up without `audioIds` turns the flag to
// false.
it('hides uncounted receptions, but reports the last of them', () => {
  const answer = [{ visitTimes: -1, visitId: '1' }, { audioCount: -1 }].map(visit => ({
    type: 'aivoice',
    visit,
  }))
  expect(readJourney(answer)).toMatchObject({ items: [], hasRecordAndAudio: true, lastVisitId: '1' })
  expect(readJourney([{ type: 'follow' }]).hasRecordAndAudio).toBe(false)
})

// Each row overrides a counted visit with one recording. Rows that fit two rules fix their order:
// `IN_SYNC` beats `visitSpecial`, which beats an `audioCount` of 0. An unlisted status such as
// `UN_KNOW` falls through to the recording itself.
it.each<[JourneyVisit, string?, string?]>([
  [{ visitTimes: 0 }],
  [{ status: 'IN_SYNC', visitSpecial: true }, '同步中...', 'realRecord'],
  [{ visitSpecial: true, audioCount: 0 }, '特殊来访'],
  [
    { audioIds: null, virtuallyVisitInfo: { audioStatus: 'NO_AUDIO', abnormalAudioReason: 'NO_OPEN' } },
    '无录音',
    'handleNoReason',
  ],
  [{ audioCount: 0, virtuallyVisitInfo: { serviceStatus: 20 } }, '同步中...'],
  [{ audioCount: 0 }, '绑定录音', 'bindAudio'],
  [{ timer: 58_999, virtuallyVisitInfo: { audioStatus: 'INCOMPLETE_AUDIO' } }, '58秒', 'recordTry'],
  [{ timer: 120_000, virtuallyVisitInfo: { audioStatus: 'DELAYED_OPEN' } }, '2分钟', 'delayedOpen'],
  [{ status: 'UN_KNOW', hasVideo: true }, '查看音视频', 'goAudio'],
])('chooses the chip of %j', (visit, text, action) => {
  const chip = statusChip({ visitTimes: 1, audioCount: 1, audioIds: ['7'], ...visit })
  expect([chip?.text, chip?.action]).toEqual([text, action])
})

// The hit's own name is appended only where there is one; without hits there is no request at all.
it.each([
  [{ matchCount: 2, targetName: '配套' }, '学区:配套'],
  [{ matchCount: 1 }, '学区'],
  [{ matchCount: 0 }, undefined],
])('asks for the passages of %j', (hit, targetName) => {
  expect(sliceOfItem({ type: 'aivoice', speechName: '学区', ...hit })?.targetName).toBe(targetName)
})

// 61,000 ms is just over a minute and rounds up to 2. A matched recording ends the live state
// although the status is still `IN_SERVICE`.
it('is live until a recording is matched', () => {
  const visit = { status: 'IN_SERVICE', uploadedTime: 61_000 }
  expect(liveState({ ...visit, virtuallyVisitInfo: { tagValue: 30 } })).toEqual({
    warning: '存在丢单风险',
    minutes: 2,
  })
  expect(liveState({ ...visit, virtuallyVisitInfo: { matchAudioId: '7' } })).toBeUndefined()
})

// An unanswered call stays so despite its duration. In the last row the record stands under a key
// that method 13 does not read, which gives the neutral chip.
it.each([
  [{ followNewMethod: 10, phone: { type: 1, duration: 5000 } }, '未接通', undefined],
  [{ followNewMethod: 13, wechatChat: { count: 4 } }, '4条', 'goToAudio'],
  [{ followNewMethod: 13, phone: {} }, '-', undefined],
])('describes the contact %j', (follow, text, action) => {
  const { chip } = followEventMeta({ type: 'follow', follow })
  expect([chip.text, chip.action]).toEqual([text, action])
})

// The null row shows that the entry's values fill the gaps of its visit, while a 0 in the visit is
// a value and stays.
it.each<[item: any, isFlat: boolean, visit?: object]>([
  [{ type: 'deal', dealStatus: 2 }, true, { dealStatus: 2 }],
  [{ type: 'aivoice', timer: 5, visit: { visitTimes: 1 } }, true, { timer: 5, visitTimes: 1 }],
  [
    {
      type: 'aivoice',
      dealStatus: 3,
      visitTime: '2024-05-07 09:30:00',
      timer: 5,
      visit: { dealStatus: null, visitTime: null, timer: null, visitTimes: 0 },
    },
    true,
    { dealStatus: 3, visitTime: '2024-05-07 09:30:00', timer: 5, visitTimes: 0 },
  ],
  [{ type: 'deal', dealStatus: 2 }, false, undefined],
  [{ type: 'follow' }, true, undefined],
])('reads the visit of %j (flat: %s)', (item, isFlat, visit) => {
  // A flat result also carries the entry's other properties, hence the partial match. An expected
  // undefined is compared as it is.
  expect(visitOfEntry(item, isFlat)).toEqual(visit && expect.objectContaining(visit))
})
