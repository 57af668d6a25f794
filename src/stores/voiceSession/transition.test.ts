/*
 * Drives the session rules through `transition`, as a store would, but runs no effects: the tests
 * read the queued effects and send the answers themselves. `recording` builds a phone in the
 * middle of a recording, and `writing` builds a manager at the start sheet. Time is a plain number
 * that the tests move forward, so limits are hit to the millisecond. The cases cover the length
 * limits, restarts, lost answers and the client ids of written reviews.
 */
import { expect, it } from 'vitest'
import { initialSession, type Effect } from './state'
import { transition, type SessionEvent } from './transition'

const file = { tempFilePath: 'a.mp3', duration: 40, fileSize: 9, format: 'mp3' }
const ids = { staffId: '7', sessionId: '5' }

/**
 * `effects` collects over all events, so tests look at the newest one with `at(-1)` or take the
 * oldest with `shift`.
 */
function recording() {
  const phone = { state: initialSession(), now: 1_700_000_000_000, effects: [] as Effect[], send }
  function send(...event: SessionEvent) {
    const next = transition(phone.state, event, { now: phone.now, newId: prefix => `${prefix}-${phone.now}` })
    phone.state = next.state
    phone.effects.push(...next.effects)
  }
  send('startManualTracking', 7)
  send('startVoice')
  // Passing the state's own client id satisfies `isPreparing`, which lets the helper skip the
  // permission and `findActive` steps.
  send('prepared', phone.state.clientSessionId, '7', { sessionId: '5' })
  // Only the start time can be relied on.
  send('started', ids, { recordStartTime: '' }, '')
  return phone
}

it('leaves a manual context alone when the active session is found late', () => {
  const phone = { state: initialSession(), now: 1_700_000_000_000, newId: (prefix: string) => prefix }
  const { state } = transition(phone.state, ['startManualTracking', 7], phone)
  const session = { sessionId: '5', targetStaffUserId: '8', sessionStatus: 'RECORDING' }
  expect(transition(state, ['adoptActiveSession', session, false], phone).state).toEqual(state)
})

// Both sides of `limits.shortest`: the limit itself already counts as a full recording.
it.each([
  [29_999, 'cancel'],
  [30_000, 'finish'],
])('leaving after %i ms opens the %s sheet', (ms, sheet) => {
  const phone = recording()
  phone.now += ms
  phone.send('requestFinishConfirmation')
  expect(phone.state.sheet).toBe(sheet)
})

it.each([
  [29, 'RECOVERY_REQUIRED', true],
  [30, 'UPLOAD_FAILED', false],
])('after a restart, a recording of %i s leaves the session in %s', (duration, status, isBlocked) => {
  const phone = recording()
  phone.send('enterCustomer', 11)
  // Five minutes is far more than the file holds, so an end of 30000 can only come from the file's
  // duration and not from the clock.
  phone.now += 300_000
  phone.send('restoreLocalState', phone.state, false)
  expect(phone.effects).toContainEqual({ do: 'recoverTake', sessionId: '5' })
  phone.send('takeRecovered', '5', { ...file, duration })
  expect(phone.state).toMatchObject({ operationStatus: status, recoveryBlocked: isBlocked })
  if (isBlocked) return
  phone.send('retryUpload')
  phone.send('uploaded', (phone.effects.at(-1) as Effect & { do: 'upload' }).attempt, 'f1')
  const { body } = phone.effects.at(-1) as Effect & { do: 'finish' }
  // The visit was still open at the restart, so its end shows that `takeRecovered` closed it at
  // the end of the file.
  expect([body.audioDurationMs, body.customerRanges[0].ranges[0].endOffsetMs]).toEqual([30_000, 30_000])
})

it.each([
  [29_999, 'SHORT_RECORDING', 'toast'],
  [30_000, 'STOPPING', 'collectTake'],
])('a recording that is interrupted after %i ms is %s', (ms, status, effect) => {
  const phone = recording()
  phone.now += ms
  phone.send('handleRecorderInterrupted')
  expect(phone.state.operationStatus).toBe(status)
  expect(phone.effects.some(one => one.do === effect)).toBe(effect === 'collectTake')
})

it('submits a stopped recording exactly once, wherever the app is killed or a request fails', () => {
  for (let seed = 1; seed <= 200; seed++) {
    let value = seed * 7919
    // A small repeatable random generator: each call moves `value` on, and a given seed replays
    // the same run. The products stay below 2^53, so they are exact.
    const chance = (rate: number) => (value = (value * 48271) % 2147483647) / 2147483647 < rate
    const phone = recording()
    const accepted = new Set<string>()
    // Half of the lookups give nothing, like a server that can't be reached. Otherwise the record
    // says PROCESSING once a finish was accepted.
    const serverRecord = () =>
      chance(0.5) ? undefined : { sessionId: '5', sessionStatus: accepted.size ? 'PROCESSING' : 'RECORDING' }
    phone.now += 40_000
    phone.send('stopAndFinish')
    phone.send('handleRecorderStopped', file)
    // The mode becomes empty when the submission completes and resets the state. The cap turns a
    // session that is stuck into a failed expectation instead of an endless loop.
    for (let turn = 0; phone.state.mode && turn < 500; turn++) {
      phone.now += 1000
      const effect = phone.effects.shift()
      // Accepted before it is decided whether the answer arrives, so a finish can succeed on the
      // server while the phone sees a failure or is killed.
      if (effect?.do === 'finish' && chance(0.6)) accepted.add(effect.body.requestId)
      if (chance(0.25)) {
        // The JSON round trip stands for storage, and queued effects are lost with the app.
        const stored = JSON.parse(JSON.stringify(phone.state))
        Object.assign(phone, { state: initialSession(), effects: [] })
        phone.send('restoreLocalState', stored, false)
        phone.send('reconciled', '5', serverRecord())
      } else if (!effect) phone.send('retryUpload')
      else if (effect.do === 'upload' && chance(0.6)) phone.send('uploaded', effect.attempt, 'f1')
      else if (effect.do === 'finish' && accepted.size && chance(0.5))
        phone.send('finished', effect.attempt, null)
      else if ('attempt' in effect) phone.send('submissionFailed', effect.attempt, '', serverRecord())
    }
    // One distinct request id means that all retries were the same submission. The seed is
    // included so that a failure names the run to repeat.
    expect([seed, phone.state.operationStatus, accepted.size]).toEqual([seed, 'IDLE', 1])
  }
})

/** A manager writes a review; `saves` are the requests, each with the texts and the client id that it carries. */
function writing() {
  // A counter makes each new id different even though the time stands still, so equal ids in
  // `saves` mean that an id was reused.
  let count = 0
  let state = initialSession()
  const saves: { id: string; summary: string }[] = []
  function send(...event: SessionEvent) {
    const next = transition(state, event, { now: 1_700_000_000_000, newId: prefix => `${prefix}-${++count}` })
    state = next.state
    for (const effect of next.effects)
      if (effect.do === 'saveManual')
        saves.push({ id: effect.body.clientSessionId, summary: effect.body.summary })
  }
  send('startManualTracking', 7)
  send('openStartSheet')
  return { send, saves, state: () => state }
}

it('gives a written review a client id of its own, and repeats it only with the same texts', () => {
  const { send, saves, state } = writing()
  send('startVoice')
  send('permissionAnswered', true)
  const voiceId = state().clientSessionId
  // The answer was lost: the server may have a voice session under this id.
  send('prepareFailed', voiceId, '')
  // The first two texts are equal and the third differs, which should give the ids A, A, B, with
  // neither being the voice id.
  for (const summary of ['讲解清楚', '讲解清楚', '讲解清楚，报价偏早']) {
    send('submitManual', summary, '先问预算')
    send('manualFailed', '')
  }
  const [first, again, changed] = saves.map(({ id }) => id)
  expect(again).toBe(first)
  expect(new Set([voiceId, first, changed]).size).toBe(3)
  // A recording that follows must not end up in the written review.
  expect(saves.map(({ id }) => id)).not.toContain(state().clientSessionId)
})

it('keeps what is typed while a written review is being saved', () => {
  const { send, state } = writing()
  send('submitManual', '讲解清楚', '先问预算')
  // Typed after the request was sent, so the save covers an older text and the sheet must stay
  // open with the new one.
  send('editManual', { manualSummary: '讲解清楚，报价偏早' })
  send('manualSaved')
  expect(state()).toMatchObject({
    operationStatus: 'MANUAL',
    sheet: 'start',
    manualSummary: '讲解清楚，报价偏早',
  })
  // Now the saved and the typed texts agree, so the sheet closes and the text is cleared.
  send('submitManual', '讲解清楚，报价偏早', '先问预算')
  send('manualSaved')
  expect(state()).toMatchObject({ sheet: '', manualSummary: '' })
})
