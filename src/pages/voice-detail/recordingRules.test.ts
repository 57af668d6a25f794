/*
 * Pins down the rules for polling a recording, choosing its first tab and wording a failure. A
 * poll case pairs an answer with what the poll has done so far, and names only the flags that
 * differ from `nothing`. A tab case overrides fields of a transcribed recording on an ordinary
 * page.
 */
import { describe, expect, it } from 'vitest'
import type { AudioRecord } from '@/api/audioApi'
import { failureOf, firstTab, isSettled, pollStep } from './recordingRules'
import { emptyAudioRecord } from './state'

/**
 * The empty record has to bring a `durationInfo`, because `pollStep` takes a record without one as
 * deleted.
 */
const record = (status: number, more: Partial<AudioRecord> = {}) =>
  ({ ...emptyAudioRecord(), status, ...more }) as AudioRecord
const before = { hasStarted: false, hasTranscript: false }
/**
 * Expected changes are spread over this, so `toEqual` also catches a flag that is raised by
 * mistake.
 */
const nothing = { isDeleted: false, startAsr: false, loadTranscript: false, isDone: false }

describe('following a recording until it is transcribed', () => {
  // Status 3 shows why loading and ending are separate flags: it has a transcript but is not
  // settled, so the first answer gives `loadTranscript` without `isDone`, and the same answer
  // after loading gives no step at all.
  it.each([
    ['waiting: starts the transcription', record(0), before, { startAsr: true }],
    ['still waiting: starts it once', record(0), { ...before, hasStarted: true }, {}],
    ['transcribing', record(1), before, {}],
    ['transcribed', record(2), before, { loadTranscript: true, isDone: true }],
    ['analysing: has a transcript, goes on', record(3), before, { loadTranscript: true }],
    ['still analysing: loads it once', record(3), { ...before, hasTranscript: true }, {}],
    ['analysed', record(4), { ...before, hasTranscript: true }, { isDone: true }],
    ['transcription failed', record(5), before, { loadTranscript: true, isDone: true }],
    ['analysis failed', record(6), before, { loadTranscript: true, isDone: true }],
    ['deleted', record(0, { durationInfo: undefined }), before, { isDeleted: true, isDone: true }],
  ])('%s', (_, answer, state, step) => expect(pollStep(answer, state)).toEqual({ ...nothing, ...step }))

  it('starts nothing for an outside viewer, and waits for the file of the passage', () => {
    expect(pollStep(record(0), before, true)).toEqual(nothing)
    // Status 4 is settled, yet an outside viewer goes on polling until the file has a url.
    expect(pollStep(record(4), before, true).isDone).toBe(false)
    expect(pollStep(record(4, { fileId: { url: '/a.mp3' } }), before, true).isDone).toBe(true)
  })

  it('asks for no settled recording', () =>
    expect([0, 1, 2, 3, 4, 5, 6].filter(isSettled)).toEqual([2, 4, 5, 6]))
})

// A summary id outranks the other fields: a customer page opens on 0 without one and on 1 with
// one. `undefined` means that the current tab stays.
it.each([
  ['transcribed', {}, 1],
  ['analysed', { status: 4 }, 1],
  ['at a moment of the talk', { isAtSentence: true }, 0],
  ['not transcribed', { status: 1 }, undefined],
  ['from the customer', { isFromCustomerDetail: true }, 0],
  ['from the customer, with a summary', { isFromCustomerDetail: true, summaryId: '1' }, 1],
  ['a shared passage', { isShareType: true }, undefined],
  ['a shared passage with a summary', { isShareType: true, summaryId: '1' }, 1],
  ['an outside link', { isOutside: true }, undefined],
])('chooses the tab: %s', (_, at, tab) =>
  expect(
    firstTab({ isFromCustomerDetail: false, isShareType: false, isOutside: false, status: 2, ...at }),
  ).toBe(tab),
)

it("says in the server's words why nothing is there, and offers a retry where it helps", () => {
  // 403 keeps the server's message and rules out a retry. The code -88 has no rule of its own, and
  // its empty message gives way to the default text.
  expect(failureOf({ code: 403, msg: '暂无权限' })).toEqual({
    type: 'noauth',
    desc: '暂无权限',
    canRetry: false,
  })
  expect(failureOf({ code: '-88', msg: '' })).toEqual({ type: 'fail', desc: '录音加载失败', canRetry: true })
})
