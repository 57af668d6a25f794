/*
 * Drives one review session through its public methods and checks what reaches the server, the
 * cache and the user. The recorder, the upload and the backend are fakes, and time is faked as
 * well, so an hour passes at once and promises move on when a test awaits `settle`. Two stores
 * outlive `reload`, the `phone` object and localStorage, while the session itself is built anew;
 * that gap is what the restart tests rely on. Each test begins signed in as 9001 with customer 1
 * on show, then changes `backend.answers`, `shown` or `phone` to bring on a failure.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { standIn } from '@/platform/phone'
import { storage } from '@/platform/storage'
import { useBackend } from '@/qv-base/testing/backend'
import { clearStorage, setLoginInfoSync, startSession } from '@/qv-base/utils/store'
import type { Interruption, StartAnswer, TakeFile, TakeRecorder } from '@/services/takes/takeRecorder'
import { createPankeSession, type Finished } from './pankeSession'

/**
 * The mock factory below is lifted above the imports, so the function it hands out has to be
 * created just as early; a plain const would not be initialised yet.
 */
const uploadFileInParts = vi.hoisted(() => vi.fn())
vi.mock('@/qv-base/utils/sliceFile', () => ({ uploadFileInParts }))

const submit = 'POST /panke/panke/sop/v3/submit'
const lin = { vorId: '1', visitId: '61' }
/**
 * The empty visitId matters: a body for this customer must leave the field out altogether, which
 * the test of the 60 minute limit checks.
 */
const zhou = { vorId: '2', visitId: '' }
const minute = 60_000

/** What the phone has: it outlives a reload of the app. */
const phone = { take: undefined as TakeFile | undefined, isRecording: false }
/**
 * Holds the last handler given to `onInterrupted`, so a test can play the phone and report a lost
 * microphone at any moment.
 */
let interrupt: (interruption: Interruption) => void
const recorder = {
  isRecording: () => phone.isRecording,
  isTaken: () => false,
  isVoiceSales: () => false,
  hasTake: () => Boolean(phone.take),
  allow: vi.fn(async () => true),
  start: vi.fn(async (_seconds: number): Promise<StartAnswer> => {
    // The take exists from the first moment with 0 seconds. Nothing here counts them up, so tests
    // that need a length set `phone.take.seconds` by hand.
    phone.isRecording = true
    phone.take = { path: '_doc/talk.mp3', seconds: 0 }
    return 'recording'
  }),
  stop: async () => collect(),
  collect: async () => collect(),
  forget: vi.fn(),
  onInterrupted: (hear: typeof interrupt) => void (interrupt = hear),
  onLateFile() {},
}
/**
 * Hands the file over once: the take is cleared while it is returned, and a second call gets an
 * empty path with 0 seconds, which is how a recording that left nothing looks.
 */
function collect(): TakeFile {
  const { take } = phone
  Object.assign(phone, { isRecording: false, take: undefined })
  return take ?? { path: '', seconds: 0 }
}

let backend: ReturnType<typeof useBackend>
let session: ReturnType<typeof createPankeSession>
let finished: Finished[]
/** The customer whose page is in front; '' when another page is. */
let shown: string

/** The app begins anew: what it had in its memory is gone. */
function start() {
  session = createPankeSession(recorder as unknown as TakeRecorder)
  session.join({
    // Read anew at each call, so assigning `shown` is enough to move the user to another page; the
    // viewer need not join again.
    vorId: () => shown,
    isShown: () => shown !== '',
    // The comma expression notes the result and answers false, meaning that the page has not shown
    // it itself. The session therefore goes on to its own toast, which the tests read from
    // `backend.toasts`.
    finished: async now => (finished.push(now), false),
  })
}
function reload() {
  // Recording stops with the app, but `phone.take` stays, as the file survives. The timers must go
  // too: otherwise the old session's beat or a pending `hide` would keep working beside the new
  // session.
  phone.isRecording = false
  vi.clearAllTimers()
  start()
}
const signIn = (id: string) => setLoginInfoSync({ userinfo: { id, name: '', phone: id } })
/**
 * Even with 0 ms this lets pending promises and timers that are due run, so it serves as a plain
 * wait for answers that nobody awaits.
 */
const settle = (ms = 0) => vi.advanceTimersByTimeAsync(ms)
/**
 * Lists the bodies of all attempts, failed ones included. A length of 2 can therefore mean one
 * lost submission and one that arrived.
 */
const sent = () => backend.requests.filter(({ path }) => path.endsWith('/v3/submit')).map(({ data }) => data)
const reports = () =>
  backend.requests
    .filter(({ path }) => path.endsWith('/operation-record'))
    .map(({ data }) => `${data.vorId} ${data.operation}`)
const cached = () => storage.get('QV_CUSTOMER_DETAIL_PANKE_SESSION')
const uploaded = (fileId: string) => ({ code: '0', msg: '', data: { fileId } })
const notUploaded = { code: '-1002', msg: '单个分片上传失败' }

beforeEach(() => {
  vi.useFakeTimers({ now: new Date('2026-12-26 10:00:00') })
  localStorage.clear()
  vi.clearAllMocks()
  Object.assign(phone, { take: undefined, isRecording: false })
  // Set again for each test because clearing mocks forgets their calls but keeps their
  // implementation; the lasting failure in the test of the lost file would otherwise spill into
  // the next one.
  uploadFileInParts.mockImplementation(async () => uploaded('900'))
  // Submissions succeed with record 38 unless a test says otherwise, so a sopId of 38 means that
  // the review was really sent.
  backend = useBackend({ [submit]: { data: '38' } })
  signIn('9001')
  finished = []
  shown = '1'
  start()
})
afterEach(() => {
  backend.end()
  vi.useRealTimers()
})

describe('in writing', () => {
  it.each([
    ['is sent', { data: '38' }, true],
    ['keeps the project open when it could not be sent', { code: '500', msg: '服务繁忙' }, false],
  ])('before a change of project a running review %s', async (_, answer, mayGo) => {
    await session.open('1')
    await session.start(lin)
    session.write({ summary: '看中六号楼' })
    backend.answers[submit] = answer
    // The array is evaluated from left to right, so `sent()` is read after `sendRunning` has
    // settled. A 500 leaves no refusal behind and the switch is held up.
    expect([await session.sendRunning(), sent()]).toMatchObject([mayGo, [{ summary: '看中六号楼' }]])
  })

  it('is sent before a change of project also after a restart; what the server refuses keeps nobody there', async () => {
    await session.start(lin)
    session.write({ summary: '看中六号楼' })
    reload()
    // A 400 is kept as a refusal, and `sendRunning` then answers true although nothing was stored:
    // trying later would not help. The review stays in the cache, so the text is not lost.
    backend.answers[submit] = { code: '400', msg: '客户不存在或已被删除' }
    expect([await session.sendRunning(), sent()]).toMatchObject([true, [{ summary: '看中六号楼' }]])
    expect(cached()?.vorId).toBe('1')
  })

  it('saves what was written', async () => {
    await session.open('1')
    await session.start(lin)
    session.write({ summary: '看中六号楼' })
    await settle(5 * minute)
    expect(await session.finish('SAVE')).toMatchObject({ isDone: true, sopId: '38' })
    // Type 4 is a review with texts, and five minutes of faked time give the duration of 300
    // seconds.
    expect(sent()).toEqual([
      {
        id: '1',
        customerId: '1',
        visitId: '61',
        type: 4,
        duration: 300,
        stage: 3,
        summary: '看中六号楼',
      },
    ])
    expect([reports(), cached(), backend.toasts]).toEqual([
      ['1 开启盘客', '1 结束盘客'],
      undefined,
      ['盘客已保存'],
    ])
  })

  // A level that came from the server does not count as the user's own words, so the first row
  // ends as type 5. Changing the level or writing a text makes it type 4.
  it.each([
    ['the level that the server had', {}, 5],
    ['another level', { salesManagerIntentLevel: 'A' }, 4],
    ['a text', { followStrategy: '约周六复看' }, 4],
  ])('ends by itself after 60 minutes, with %s', async (_, draft, type) => {
    backend.answers['GET /panke/panke/sop/v2/sales-manager-intent-level'] = {
      data: { salesManagerIntentLevel: 2 },
    }
    // The page in front must be this customer's. The limit comes by itself, and without a matching
    // viewer its text would be put aside as a notice for `show` instead of appearing as a toast.
    shown = '2'
    await session.start(zhou)
    await settle()
    session.write(draft)
    // The beat runs every 5 seconds, so its 720th run falls exactly on 3,600,000 ms. This stops
    // one millisecond short of it; the next step passes it and the review ends with 3600 seconds.
    await settle(60 * minute - 1)
    expect(sent()).toEqual([])
    await settle(5000)
    expect(sent()).toMatchObject([{ type, duration: 3600 }])
    expect(sent()[0]).not.toHaveProperty('visitId')
    expect(backend.toasts).toEqual(['盘客已达60分钟，已结束盘客'])
  })

  it('tries once at the limit: without a network the user is not asked to wait over and over', async () => {
    backend.answers[submit] = new Error('offline')
    await session.start(lin)
    session.write({ summary: '看中六号楼' })
    // Ten minutes beyond the limit hold 120 more beats. Each checks the limit again, yet one
    // request and one toast are all that may come of it, and the review is back in writing for the
    // user to save.
    await settle(70 * minute)
    expect([sent().length, backend.toasts.length, session.state.value.phase]).toEqual([1, 1, 'writing'])
    backend.answers[submit] = { data: '38' }
    expect(await session.finish('SAVE')).toMatchObject({ isDone: true })
  })

  it('ends in the background; a reload hides the app too and changes nothing', async () => {
    await session.start(lin)
    session.write({ summary: '一半' })
    session.hide()
    // `hide` waits 300 ms before it ends anything, and the reload wipes that timer. The second
    // `hide` below is given its 300 ms and does send.
    reload()
    expect(await session.open('1')).toBe(false)
    expect(session.state.value).toMatchObject({ phase: 'writing', draft: { summary: '一半' } })
    session.hide()
    await settle(300)
    expect([sent(), backend.toasts]).toMatchObject([[{ type: 4, summary: '一半' }], []])
  })

  it('takes no texts while it is being sent, as they would be lost', async () => {
    let answer = (_: object) => {}
    // The request stays open until the test calls `answer`, which holds the session in the
    // submitting phase. The text written meanwhile must be ignored, as the body has already left
    // without it.
    backend.answers[submit] = () => new Promise(resolve => (answer = resolve))
    await session.start(lin)
    session.write({ summary: '一半' })
    session.hide()
    await settle(300)
    session.write({ summary: '一半，又写了一半' })
    expect(session.state.value.draft.summary).toBe('一半')
    answer({ code: '500' })
    await settle()
    session.write({ summary: '一半，又写了一半' })
    expect(session.state.value.draft.summary).toBe('一半，又写了一半')
  })

  it('asks again after a reload for the level that could not be loaded', async () => {
    const level = 'GET /panke/panke/sop/v2/sales-manager-intent-level'
    backend.answers[level] = new Error('offline')
    await session.start(lin)
    await settle()
    backend.answers[level] = { data: { salesManagerIntentLevel: 'B' } }
    reload()
    await session.open('1')
    await settle()
    expect(session.state.value.draft.salesManagerIntentLevel).toBe('B')
  })

  // The rows hold functions because `session` is assigned anew before each test and again by
  // `reload`; a bare method would belong to a session that does not exist yet.
  describe.each([
    ['left without a network', () => session.finish('BACK')],
    ['hidden without a network', () => session.hide()],
    ['cut off', () => reload()],
  ])('%s', (_, leave) => {
    beforeEach(async () => {
      await session.start(lin)
      await settle(5 * minute)
      backend.answers[submit] = new Error('offline')
      leave()
      await settle(300)
      // Moves the clock without firing timers, as if the app had slept for 90 minutes. That time
      // must not count: the review still lasts 300 seconds, although the hour is long over.
      vi.setSystemTime(Date.now() + 90 * minute)
    })

    it('ends there, whoever opens next', async () => {
      backend.answers[submit] = { data: '38' }
      expect(await session.open('2')).toBe(true)
      expect(sent().at(-1)).toMatchObject({ id: '1', type: 5, duration: 300 })
      expect(backend.toasts).toEqual([])
    })

    it('goes on with its time when the same customer opens and it still can’t be sent', async () => {
      expect(await session.open('1')).toBe(false)
      await settle(minute)
      expect(finished.map(({ reason }) => reason)).not.toContain('SESSION_TIMEOUT')
      backend.answers[submit] = { data: '38' }
      await session.finish('BACK')
      // 300 seconds before leaving plus 60 after coming back; the 90 minutes between are left out,
      // which is also why the limit has not struck.
      expect(sent().at(-1)).toMatchObject({ duration: 360 })
    })
  })

  it('a review that was left is sent when its customer opens again, and a new one may start', async () => {
    await session.start(lin)
    await settle(5 * minute)
    backend.answers[submit] = new Error('offline')
    await session.finish('BACK')
    await settle(70 * minute)
    backend.answers[submit] = { data: '38' }
    expect(await session.open('1')).toBe(true)
    expect(sent().at(-1)).toMatchObject({ duration: 300 })
  })

  it('follows a merge of its customer', async () => {
    await session.start(lin)
    session.write({ summary: '看中六号楼' })
    // `merge` first moves the review to customer 2 and then ends it, so the body carries the new
    // id. It returns no promise, hence the `settle`.
    session.merge('1', '2')
    await settle()
    expect(sent()).toMatchObject([{ id: '2', customerId: '2', summary: '看中六号楼' }])
    expect(await session.open('3')).toBe(true)
  })

  it('without texts is dropped when the server refuses its customer', async () => {
    backend.answers[submit] = { code: '400', msg: '客户不存在或已被删除' }
    await session.start(lin)
    // With no words to lose, a refused review counts as done, so `open` answers true and the next
    // one may start.
    expect([await session.open('2'), await session.start(zhou)]).toEqual([true, true])
    expect(backend.toasts).toEqual([])
  })

  it('goes on after a failure', async () => {
    await session.start(lin)
    session.write({ summary: '看中六号楼' })
    backend.answers[submit] = { code: '400', msg: '内容含有违禁词' }
    expect((await session.finish('SAVE'))?.isDone).toBe(false)
    expect(session.state.value).toMatchObject({ phase: 'writing', draft: { summary: '看中六号楼' } })
    expect([cached()?.vorId, backend.toasts]).toEqual(['1', ['盘客提交失败：内容含有违禁词']])
  })
})

describe('by voice', () => {
  it('is ended by a change of project only when the user agrees', async () => {
    await session.record(lin)
    for (const agrees of [false, true]) {
      const putBack = standIn('dialogs', { ask: async () => agrees })
      const maySwitch = session.sendRunning()
      await settle(5000)
      putBack()
      // Refusing gives false, still recording, 0 sent; agreeing gives true, stopped, 1 sent. The
      // same recording serves both rounds, which shows that a refusal leaves it untouched.
      expect([await maySwitch, phone.isRecording, sent().length]).toEqual([agrees, !agrees, Number(agrees)])
    }
  })

  async function record() {
    expect(await session.record(lin)).toBe('recording')
    phone.take!.seconds = 90
    await settle(90_000)
  }

  it('counts the time in writing too, and takes along what was written', async () => {
    await session.start(lin)
    session.write({ summary: '看中六号楼' })
    await settle(2 * minute)
    await record()
    expect((await session.finish())?.sopId).toBe('38')
    // Two minutes in writing and 90 seconds of recording add up to 210: turning to voice goes on
    // with the same session and does not restart its time.
    expect(sent()).toMatchObject([{ type: 3, fileId: '900', duration: 210, summary: '看中六号楼' }])
    expect(reports()).toEqual(['1 开启盘客', '1 普通盘客转语音盘客', '1 结束盘客'])
    expect(backend.toasts).toEqual(['语音盘客已结束'])
  })

  it('is submitted once where the answer names no record, and reported as a voice review', async () => {
    backend.answers[submit] = { data: '' }
    await record()
    expect(await session.finish()).toMatchObject({ isDone: true, sopId: '1' })
    expect(session.state.value.phase).toBe('idle')
    expect(reports()).toEqual(['1 普通盘客转语音盘客', '1 结束盘客'])
  })

  it('starts with the time that is left, and stays in writing when the microphone is taken', async () => {
    await session.start(lin)
    await settle(58 * minute + 20_000)
    recorder.start.mockResolvedValueOnce('occupied')
    expect(await session.record(lin)).toBe('occupied')
    // 58 minutes and 20 seconds are 3500 seconds, so 100 of the 3600 remain and are passed on as
    // the recorder's limit.
    expect(recorder.start.mock.lastCall?.[0]).toBe(100)
    expect(session.state.value.phase).toBe('writing')
    recorder.allow.mockResolvedValueOnce(false)
    expect(await session.record(lin)).toBe('refused')
  })

  it('sends what an interruption has left at once, and says so when the customer is on show', async () => {
    await record()
    // No page is in front, so no viewer hears of the end and the text waits. Showing customer 2
    // leaves it waiting, the first show of customer 1 brings it up, and the second finds it used.
    shown = ''
    interrupt({ reason: 'mic_occupied' })
    await settle()
    expect(sent()).toMatchObject([{ type: 3, duration: 90 }])
    expect([finished, backend.toasts]).toEqual([[], []])
    session.show('2')
    session.show('1')
    session.show('1')
    expect(backend.toasts).toEqual(['录音已中断，已录内容已提交'])
  })

  it('notices on show that the recorder has stopped', async () => {
    await record()
    phone.isRecording = false
    session.show('1')
    await settle()
    expect(finished).toMatchObject([{ reason: 'RECORD_INTERRUPTED', isDone: true }])
  })

  it('waits with its file while the upload fails, over a reload, and uploads it once only', async () => {
    await record()
    uploadFileInParts.mockResolvedValueOnce(notUploaded).mockResolvedValueOnce(notUploaded)
    await session.finish()
    expect(session.state.value.phase).toBe('waiting')
    await session.finish()
    expect(backend.toasts).toEqual(Array(2).fill('录音上传失败，请点击重试提交'))
    reload()
    await session.open('1')
    expect(session.state.value.phase).toBe('waiting')

    // Now the upload works and the submission fails. The fileId is stored with the session, so the
    // try after the next reload submits 900 directly; three upload calls in all are the two
    // failures and this success.
    backend.answers[submit] = { code: '500', msg: '' }
    await session.finish()
    expect(cached().pankeVoiceRecordState).toMatchObject({ fileId: '900', filePath: '_doc/talk.mp3' })
    backend.answers[submit] = { data: '39' }
    reload()
    await session.open('1')
    expect((await session.finish())?.sopId).toBe('39')
    expect(uploadFileInParts.mock.calls.map(([{ filePath }]) => filePath)).toEqual(
      Array(3).fill('_doc/talk.mp3'),
    )
    expect([sent().at(-1).duration, recorder.forget.mock.calls.length, cached()]).toEqual([90, 1, undefined])
  })

  // The review is noted in two places, and either alone must be enough: without the session it is
  // taken from the recording's own note, without that note the recording is adopted from the
  // session.
  it.each([
    ['session', 'app:QV_CUSTOMER_DETAIL_PANKE_SESSION'],
    ['recording, as in an older version of the app', 'phone:takes.panke'],
  ])('is sent when the phone has not noted the %s', async (_, key) => {
    await record()
    uploadFileInParts.mockResolvedValueOnce(notUploaded)
    await session.finish()
    localStorage.removeItem(key)
    reload()
    await session.open('1')
    void session.finish()
    await settle()
    expect(sent()).toMatchObject([{ id: '1', type: 3, fileId: '900' }])
  })

  it('is sent once when two pages open while the phone still hands over its file', async () => {
    await record()
    reload()
    // Both calls find the session idle and wait for the file. Whoever comes second sees that the
    // session is restored already and keeps out, so page 1 gets its review and page 2 waits until
    // that is sent.
    const opened = Promise.all([session.open('1'), session.open('2')])
    await settle()
    expect(await opened).toEqual([false, true])
    expect([uploadFileInParts.mock.calls.length, sent().length]).toEqual([1, 1])
  })

  it('gives an upload a minute; the next try takes over what a weak line has brought since', async () => {
    await record()
    let arrive = (_answer: object) => {}
    uploadFileInParts.mockReturnValueOnce(new Promise(resolve => (arrive = resolve)))
    const end = session.finish()
    await settle(minute)
    expect((await end)?.isDone).toBe(false)
    expect([session.state.value.phase, backend.toasts]).toEqual(['waiting', ['上传超时，请点击重试提交']])
    arrive(uploaded('901'))
    await settle()
    // The late answer 901 was kept, so this try needs no second upload: one call in all.
    expect((await session.finish())?.isDone).toBe(true)
    expect([sent(), uploadFileInParts.mock.calls.length]).toMatchObject([[{ fileId: '901' }], 1])
  })

  it('can be given up when its file is gone', async () => {
    await record()
    uploadFileInParts.mockResolvedValue({ code: -1, msg: '获取文件信息失败' })
    await session.finish()
    expect([session.state.value.refusal, await session.open('2')]).toEqual(['获取文件信息失败', false])
    session.discard()
    expect(await session.open('2')).toBe(true)
  })

  it('ends with the words of the limit when the recorder knows it too', async () => {
    await record()
    // 90 seconds and 3509 more make 3599, one second short of the limit. The recorder stops of its
    // own accord there, and the user must read of the limit, not of an interruption.
    await settle(58.5 * minute - 1000)
    interrupt({ reason: 'unexpected_stop', take: { path: '_doc/talk.mp3', seconds: 3599 } })
    await settle()
    expect([sent().length, backend.toasts]).toEqual([1, ['盘客已达60分钟，语音盘客已结束']])
  })

  it('sends what was recorded before a reload', async () => {
    await record()
    reload()
    expect(await session.open('1')).toBe(false)
    await settle()
    expect(sent()).toMatchObject([{ id: '1', visitId: '61', type: 3, fileId: '900', duration: 90 }])
    expect(backend.toasts).toEqual(['录音已中断，已录内容已提交'])
  })

  it('ends after 60 minutes, wherever the user is', async () => {
    await record()
    await settle(60 * minute)
    expect(sent()).toMatchObject([{ type: 3 }])
  })

  it('ends without a submission when nothing was recorded; a colleague who takes over sees the time', async () => {
    await record()
    phone.take = undefined
    expect(await session.finish()).toMatchObject({ isDone: true, type: 0 })
    await record()
    phone.take = undefined
    // Without a file a plain finish sends nothing and ends as type 0, whereas this reason still
    // submits the time as type 5. That is the single request counted below.
    expect(await session.finish('REDISTRIBUTE')).toMatchObject({ isDone: true, type: 5 })
    expect(sent()).toHaveLength(1)
  })
})

describe('when another customer opens', () => {
  it.each<[string, () => Promise<unknown>, number]>([
    ['written', () => session.start(lin), 5],
    ['recorded', () => session.record(lin), 3],
  ])('the %s one is sent first, and nothing starts until it is', async (_, begin, type) => {
    await begin()
    backend.answers[submit] = new Error('offline')
    expect(await session.open('2')).toBe(false)
    // `start` goes through `open` once more, so it tries to send customer 1's review again and
    // gives up when that fails; the running review stays in place.
    expect(await session.start(zhou)).toBe(false)
    expect(session.state.value.vorId).toBe('1')
    reload()
    backend.answers[submit] = { data: '40' }
    expect(await session.open('2')).toBe(true)
    expect(await session.start(zhou)).toBe(true)
    expect(sent().at(-1)).toMatchObject({ id: '1', visitId: '61', type })
    expect(reports().slice(-2)).toEqual(['1 结束盘客', '2 开启盘客'])
  })

  it('one that the server refuses is kept until the user gives it up', async () => {
    backend.answers[submit] = { code: '400', msg: '客户不存在或已被删除' }
    await session.start(lin)
    session.write({ summary: '看中六号楼' })
    await session.open('2')
    expect(await session.open('2')).toBe(false)
    // Each `open` of the other customer makes a fresh attempt, so the refusal is met twice while
    // the texts stay in the cache.
    expect(sent()).toHaveLength(2)
    expect(cached()).toMatchObject({
      vorId: '1',
      pankeSession: { enabled: true, status: 'running', sessionId: '', sopId: '', voiceDuration: 0 },
    })
    session.discard()
    expect([await session.open('2'), cached()]).toEqual([true, undefined])

    await session.record(lin)
    await session.open('2')
    expect(session.state.value).toMatchObject({ phase: 'waiting', refusal: '客户不存在或已被删除' })
    session.discard()
    expect(await session.open('2')).toBe(true)
  })
})

describe.each([
  ['typed', () => session.start(lin)],
  ['spoken', () => session.record(lin)],
])('a %s review', (_, begin) => {
  it.each([
    ['the first visit that the journey names', ['62', '63'], '62'],
    ['the visit of its start when the journey has not answered before a reload', [], '61'],
  ])('belongs to %s', async (_, answers, visitId) => {
    await begin()
    // The first visit named replaces the one from the start, and 63 is ignored. Neither 64, after
    // a failed submission, nor 65, after a reload, may change it, or a retry would land on another
    // visit.
    answers.forEach(session.setVisit)
    if (answers.length) {
      backend.answers[submit] = new Error('offline')
      await session.finish()
      session.setVisit('64')
    }
    reload()
    const opened = session.open('1')
    await settle()
    await opened
    session.setVisit('65')
    backend.answers[submit] = { data: '40' }
    await session.finish()
    // A set, because the number of submissions differs between the rows; what counts is that they
    // all name the same visit.
    expect(new Set(sent().map(body => body.visitId))).toEqual(new Set([visitId]))
  })
})

describe('after a lost answer', () => {
  const last = 'GET /panke/panke/sop/last-panke-sop'
  const summary = 'POST /panke/panke/sop/v2/sopSummary/37'
  // Record 37 is what the server says it stored last, while a new submission gets 38. The sopId at
  // the end thus tells whether the review was recognised or sent again.
  const typed = { id: '37', type: 4, visitId: '61' }
  const stored = { duration: 90, summary: '看中六号楼', followStrategy: '约周六复看' }
  async function loseAnswer(begin: typeof session.start | typeof session.record = session.start) {
    await begin(lin)
    session.write({ summary: '看中六号楼' })
    phone.take &&= { ...phone.take, seconds: 90 }
    await settle(90_000)
    backend.answers[submit] = new Error('offline')
    await session.finish()
    // A review in writing goes on after the failure, so this minute raises its duration from 90 to
    // 150 for the next attempt.
    await settle(minute)
    backend.answers[submit] = { data: '38' }
  }

  it.each([
    ['typed', () => loseAnswer(), typed],
    ['spoken', () => loseAnswer(session.record), { ...typed, type: 3 }],
  ])('a %s review that was stored is not sent again, not even after a reload', async (_, lose, newest) => {
    await lose()
    backend.answers[last] = { data: newest }
    backend.answers[summary] = { data: stored }
    reload()
    await session.open('1')
    expect(await session.finish()).toMatchObject({ isDone: true, sopId: '37' })
    expect([sent().length, cached()]).toEqual([1, undefined])
  })

  it.each([
    ['the last one stored is an earlier one', { data: typed }, { duration: 754 }, '看中六号楼'],
    ['an earlier one lasted as long', { data: typed }, { summary: '看过样板间' }, '看中六号楼'],
    ['the last one stored is of another visit', { data: { ...typed, visitId: '60' } }, {}, '看中六号楼'],
    ['the user has written more since', { data: typed }, {}, '看中六号楼，约周六复看'],
    ['the server does not let the user look', { code: '403' }, {}, '看中六号楼'],
    ['that question gets no answer either', new Error('offline'), {}, '看中六号楼'],
  ])('it is sent when %s', async (_, answer, more, text) => {
    await loseAnswer()
    backend.answers[last] = answer
    backend.answers[summary] = { data: { ...stored, ...more } }
    session.write({ summary: text })
    expect(await session.finish()).toMatchObject({ isDone: true, sopId: '38' })
    expect(sent()).toMatchObject([{ duration: 90 }, { duration: 150, summary: text }])
  })

  it.each([
    ['typed', () => loseAnswer(), typed],
    ['spoken', () => loseAnswer(session.record), { ...typed, type: 3 }],
  ])(
    'a %s review that never arrived is sent, although the one before was just like it',
    async (_, lose, newest) => {
      // Set before the review begins, unlike in the tests above, so record 37 is already known as
      // an earlier one. Finding it again as the newest proves that nothing new arrived, however
      // alike the contents are.
      backend.answers[last] = { data: newest }
      backend.answers[summary] = { data: stored }
      await lose()
      expect(await session.finish()).toMatchObject({ isDone: true, sopId: '38' })
      expect(sent()).toHaveLength(2)
    },
  )

  it('stays with its user when the account is changed while the server is asked', async () => {
    await loseAnswer(session.record)
    backend.answers[last] = () => new Promise(() => {})
    void session.finish()
    clearStorage()
    void startSession('U')
    await settle(100)
    signIn('9002')
    await session.open('2')
    expect(sent()).toHaveLength(1)
    backend.answers[last] = { data: { ...typed, type: 3 } }
    backend.answers[summary] = { data: stored }
    signIn('9001')
    await session.open('1')
    expect(await session.finish()).toMatchObject({ isDone: true, sopId: '37' })
    expect(sent()).toHaveLength(1)
  })

  it('a review without texts that has gone on since is sent with its whole time', async () => {
    await session.start(lin)
    await settle(90_000)
    backend.answers[submit] = new Error('offline')
    session.hide()
    await settle(300)
    session.show('1', true)
    await settle(30 * minute)
    backend.answers[submit] = { data: '38' }
    backend.answers[last] = { data: { ...typed, type: 5 } }
    backend.answers[summary] = { data: { duration: 90 } }
    await session.finish('BACK')
    // Coming back with `again` set lets the time run on: 90 seconds and 30 minutes make 1890. The
    // stored record of 90 seconds must not pass for this longer review.
    expect(sent()).toMatchObject([{ duration: 90 }, { type: 5, duration: 1890 }])
  })
})

it('is sent even when the phone has no room left', async () => {
  // Every write to storage fails here. The session reports the error and carries on, since keeping
  // a copy matters less than sending the review.
  vi.spyOn(localStorage, 'setItem').mockImplementation(() => {
    throw new DOMException('', 'QuotaExceededError')
  })
  await session.start(lin)
  expect(await session.finish()).toMatchObject({ isDone: true })
  vi.restoreAllMocks()
})

it('leaves the session of another person alone', async () => {
  await session.start(lin)
  signIn('9002')
  session.hide()
  await settle(1000)
  expect([sent(), backend.toasts]).toEqual([[], []])
  signIn('9001')
  await session.open('1')
  await session.record(lin)
  signIn('9002')
  // One beat is enough to notice the new user: the recording is stopped and kept for its owner,
  // and the session becomes idle for the person now signed in.
  await settle(5000)
  expect([phone.isRecording, session.state.value.phase]).toEqual([false, 'idle'])
  expect(await session.start(lin)).toBe(true)
  await session.finish('BACK')
  signIn('9001')
  await session.open('1')
  await session.finish()
  // In order: the first person's written review once they are back, the second person's own, and
  // last the first person's recording, which waited through the other login.
  expect(sent()).toMatchObject([{ type: 5 }, { type: 5 }, { type: 3, fileId: '900' }])
})
