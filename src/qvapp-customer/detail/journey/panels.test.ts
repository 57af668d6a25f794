/*
 * Tests the pure rules behind the journey's cards and panels: score queries, recordings, banners,
 * follow-ups, reviews and live points. Plain objects go in and plain values come out, so nothing
 * is mounted and no backend is needed. The track factory and the audios list serve the recording
 * and score cases, while the tags list serves the live points.
 */
import { expect, it } from 'vitest'
import { buildCardQuery, pickLongAudioId, resolveTrackLongAudioId } from '../utils/trackBizType'
import { canRetryMatch } from '../visitRules'
import { bannerOf, hasScore, recordingsOf, scoreParams } from './communication'
import { communicateMeta, isShortFollow, normalizeTrackUser, sopStatus } from './contactRules'
import { realTimePoints, realTimeScorePopup } from './realTimePoints'
import type { CustomerTrack } from './tracks'

/**
 * Tracks are visits unless a case overrides sourceKey.
 */
const track = (more: Partial<CustomerTrack>): CustomerTrack => ({
  key: '',
  label: '',
  sourceKey: 'visit',
  ...more,
})
/**
 * Recordings 2 and 3 tie for the longest, and 2 is known by audioId instead of id, so both the tie
 * and the two field names are exercised.
 */
const audios = [
  { id: '1', duration: 30 },
  { audioId: '2', duration: 90 },
  { id: '3', duration: 90 },
]

// Covers the precedence of the numbers, a count of 0 that must survive, and an empty audioIds list
// that must not fall back to the visit's recordings. The last case has no id, so no query is made.
it.each([
  [{ sourceKey: 'all' }, { visitTimes: -1 }],
  [{ sourceKey: 'all', visitTimes: 2, visitCount: 3 }, { visitTimes: 2 }],
  [
    { id: '6', visitCount: 0 },
    { visitId: '6', visitCount: 0, audioIds: ['1', '2', '3'] },
  ],
  [{ id: '6', audioIds: [] }, { visitId: '6' }],
  [{}, undefined],
])('asks for the score of %j', (more, expected) => {
  expect(scoreParams(track(more), '20', { audios })).toEqual(
    expected && { customerId: '20', hasVideo: false, ...expected },
  )
})

it('counts 0 as a score, but not a missing one', () => {
  // The empty string is the trap here, because Number turns it into 0, which would pass as a
  // score.
  expect([0, '88', -1, null, '', '--'].map(hasScore)).toEqual([true, true, false, false, false, false])
})

it('plays the long recording first, and the visit’s recordings when the track lists none', () => {
  expect(recordingsOf(track({ audioId: ['1', '2'] }), { audios, longAudioId: '2' })).toEqual({
    id: ['2', '1'],
    sourceTypeId: '2',
  })
  // Without a longAudioId the list keeps its order and its first id becomes the source, although
  // recording 2 is longer.
  expect(recordingsOf(track({}), { audios })).toEqual({ id: ['1', '2', '3'], sourceTypeId: '1' })
})

it('finds the long recording', () => {
  expect(pickLongAudioId({ audios })).toBe('2')
  // Empty entries in the list are skipped.
  expect(resolveTrackLongAudioId({ visitDetail: { longAudioId: ['', '5'] } })).toBe('5')
  // The visit's audios come before the track's own long id 9. The answer is 1, not the 2 that
  // pickLongAudioId gives for the same list.
  expect(
    resolveTrackLongAudioId({ visitDetail: { longAudioId: [], audios }, track: { longAudioId: '9' } }),
  ).toBe('1')
})

it('drops empty values from a card query', () => {
  // Only empty values go: 0 stays, and the space is percent-encoded.
  expect(buildCardQuery({ a: '', b: 0, c: null, d: 'x y' })).toBe('b=0&d=x%20y')
})

// 61,000 ms is just over a minute and rounds up to 2. The third case shows that an existing
// recording hides the NO_AUDIO banner.
it.each([
  [
    { virtuallyAudioStatus: 'IN_SYNC', audioDuration: 61_000 },
    false,
    { mode: 'IN_SYNC', desc: '已上传2分钟' },
  ],
  [
    { virtuallyAudioStatus: 'NO_AUDIO', noAudioReasonEnums: 'NO_OPEN' },
    false,
    { desc: '接待时，销售未开启接待' },
  ],
  [{ virtuallyAudioStatus: 'NO_AUDIO' }, true, { mode: 'none' }],
  [undefined, false, { mode: 'bind' }],
])('shows the banner for %j', (text, hasRecording, expected) =>
  expect(bannerOf(text, hasRecording)).toMatchObject(expected),
)

it('offers the retry for less than a week after the end', () => {
  const end = '2025-03-01 10:00:00'
  // Months count from 0, so 2 is March, and the time is local like the end string. 604,800,000 ms
  // is exactly seven days, the first moment that is too late.
  const after = (ms: number) => canRetryMatch(end, new Date(2025, 2, 1, 10).getTime() + ms)
  expect([-1, 1, 604_799_999, 604_800_000].map(after)).toEqual([false, true, true, false])
  expect(canRetryMatch(undefined)).toBe(false)
})

// The last column says whether the follow-up is short. 30,000 ms and 3 messages sit on the limits
// and no longer count as short.
it.each([
  [{ method: 10, callConnected: null, duration: 0 }, '未接通', true],
  [{ method: 10, callConnected: 1, duration: 0 }, '录音丢失', true],
  [{ method: 11, duration: 0 }, '--', true],
  [{ method: 12, duration: 30_000 }, '30秒', false],
  [{ method: 13, count: 3 }, 3, false],
  [{ method: 15, count: 0 }, '无记录', true],
])('describes the follow-up %j', (follow, value, isShort) => {
  expect([communicateMeta(follow).value, isShortFollow(follow)]).toEqual([value, isShort])
})

it('derives the state of a review that has none', () => {
  // A blank summary does not count as text. The null status reads as 0, so the duration of 5
  // beside it is not looked at.
  expect(
    [{ status: '2' }, { followStrategy: '回访' }, { summary: ' ' }, { status: null, duration: 5 }].map(
      sopStatus,
    ),
  ).toEqual([2, 1, 0, 0])
})

/**
 * The order is deliberately not the expected one: the numeric ids 3 and 12 must come out before x.
 */
const tags = [
  { dimensionId: 'x', dimensionName: '丙' },
  { dimensionId: 12, dimensionName: '乙', matches: [{ fileId: '7' }, {}] },
  { dimensionId: 3, dimensionName: '甲', matchesCount: 0 },
]

it('groups live tags by dimension, numbered ones first', () => {
  const points = realTimePoints({ sale: { tags } }, 'sale')
  expect(points[0].dimensions).toMatchObject([
    { name: '甲', rate: 0 },
    { name: '乙', rate: 100, speeches: [{ matchCount: 2, audioIds: ['7'] }] },
    { name: '丙' },
  ])
  // One of three dimensions has a match, which gives 33 percent. The index of 130 exceeds 100, so
  // the total rises with it.
  expect(realTimeScorePopup(points, 'sale', '', 130).obj).toMatchObject({
    totalScore: 130,
    implementationData: 33,
  })
})

it('prefers ready points to reaches, and reaches to tags', () => {
  const dimensionReaches = [
    { id: 12, name: '区位' },
    { name: '空', total: 0 },
  ]
  expect(realTimePoints({ points: [{ visitTime: 't' }], dimensionReaches }, 'demand')).toEqual([
    { visitTime: 't' },
  ])
  // The first reach has no figures of its own and takes them from the tag with id 12: one speech,
  // matched, so 1 of 1. The second finds no tags and has a total of 0, which must give a rate of 0
  // and not NaN.
  expect(realTimePoints({ tags, dimensionReaches }, 'demand')[0].dimensions).toMatchObject([
    { total: 1, count: 1, speeches: [{ targetName: '区位' }] },
    { rate: 0, speeches: [] },
  ])
  expect(realTimePoints({ demand: { tags: null } }, 'demand')).toEqual([])
})

// An avatar object that holds a picture is kept whole, ahead of headUrl. An empty object counts as
// no avatar and lets headImgUrl through.
it.each([
  [{ userId: '1', userName: '周', avatar: { url: 'a' }, headUrl: 'b' }, { url: 'a' }],
  [{ id: '1', name: '周', avatar: {}, headImgUrl: 'c' }, 'c'],
])('reads the salesperson from %j', (answer, avatar) => {
  expect(normalizeTrackUser(answer)).toMatchObject({ userId: '1', userName: '周', avatar })
})
