/** What becomes of a phone recording when its save gets no answer: the server stores it once, for its own user. */
import { afterAll, afterEach, beforeEach, expect, it, vi } from 'vitest'
import { standIn } from '@/platform/phone'
import type { RecordingDevice } from '@/platform/recorder'
import { feature } from '@/qv-base/features'
import { useBackend } from '@/qv-base/testing/backend'
import { clearStorage, setEstateInfoSync, setLoginInfoSync, startSession } from '@/qv-base/utils/store'

// The upload succeeds at once with one fixed file id, so the only request that can fail on the way
// to the server is the save or the look-up.
vi.mock('@/qv-base/utils/sliceFile', () => ({
  uploadFileInParts: async () => ({ code: '0', data: { fileId: 'talk' } }),
}))

/**
 * Kept from start(), so a test can play the recorder's own reports.
 */
let report: Parameters<RecordingDevice['start']>[1]
let recorded = 0
const device: Partial<RecordingDevice> = {
  start: (_, hear) => void (report = hear),
  stop: answer => answer({ filePath: `_doc/${recorded}.mp3`, duration: 5, size: 9, format: 'mp3' }),
  deleteCache() {},
  onElapsed() {},
}
standIn('recorder', { recordingDevice: () => device as RecordingDevice })
standIn('files', { removeFile: async () => true })
standIn('permissions', {
  askPermissions: async (granted: string[]) => ({ granted, deniedPresent: [], deniedAlways: [] }),
})
await import('@/qv-base/recorderAccount.start')
await import('@/qvapp-customer/detail/reviews.start')
const { isPhoneRecordBusy, restorePhoneRecord, startRecordR, stopRecord } = await import('./recordStore')

/** The user's project on the server. */
let estateId: string
let stored: { user: string; estateId: string; startTime: string; fileId: string }[]
/** What happens to the next saves. */
let happens: ('cut' | 'lost')[]
let lookUp: () => Promise<void>
const { end } = useBackend({
  'POST /ai-voice/app/phone-record/save'({ header, data: { recordTime, ...record } }) {
    const what = happens.shift()
    // Pads single digits, so '2026-1-3 9:5:7' becomes '2026-01-03 09:05:07' and compares equal
    // whichever way it was sent.
    const startTime = recordTime.replace(/\b\d\b/g, '0$&')
    const { estateId, fileId } = record
    // A 'cut' save fails before it is stored, a 'lost' one after. The caller sees the same error
    // for both, and with no entry left in the list the save succeeds.
    if (what !== 'cut') stored.push({ user: header['X-Auth-Token'], estateId, startTime, fileId })
    return what ? new Error('request:fail') : {}
  },
  async 'POST /vorane-audio/app/audios/page'({ data }) {
    await lookUp()
    const isSeen = (one: (typeof stored)[0]) =>
      one.user === data.consultantUserId && one.estateId === estateId
    // The audio id is the index in the whole stored list, not in the filtered one, because the
    // info request below looks the file up by it.
    return { data: { records: stored.flatMap((one, audioId) => (isSeen(one) ? [{ audioId }] : [])) } }
  },
  'GET /ai-voice/app/audio/info': ({ data }) => ({ data: { fileId: { id: stored[data.id].fileId } } }),
})

const pass = (ms: number) => vi.advanceTimersByTimeAsync(ms)
async function signIn(id: string) {
  clearStorage()
  void startSession(id)
  await pass(100)
  setLoginInfoSync({ userinfo: { id, name: id, phone: id } })
  setEstateInfoSync({ id: estateId, tenantId: 't' })
  restorePhoneRecord()
}
/**
 * One press of stop, with a second for the requests to run. A later tap is the user's next try at
 * the same recording.
 */
async function tap() {
  stopRecord()
  await pass(1000)
}

// The project is set before the sign-in, which writes it to the store. The clock stands at
// 09:05:07, and the 100 ms of the sign-in stay within that second, so the start time is known.
beforeEach(async () => {
  vi.useFakeTimers({ now: new Date(2026, 0, 3, 9, 5, 7) })
  estateId = 'A'
  stored = []
  happens = []
  lookUp = async () => {}
  await signIn('ann')
  await startRecordR()
  recorded++
  report({ code: 2 })
  await pass(5000)
})
afterEach(() => void vi.useRealTimers())
afterAll(end)

const talk = { user: 'ann', estateId: 'A', startTime: '2026-01-03 09:05:07', fileId: 'talk' }

it.each(['cut', 'lost'] as const)('stores it once after a save that was %s', async what => {
  // A badge that was switched on in the same second.
  const badge = { ...talk, fileId: 'badge' }
  // It shares user, project and start time with the talk; only the file id tells them apart. After
  // a cut save the badge must not pass for the talk.
  stored = [badge]
  happens = [what]
  await tap()
  await tap()
  expect([isPhoneRecordBusy(), stored]).toEqual([false, [badge, talk]])
})

it('stores it once when the server could not be asked for it in between', async () => {
  happens = ['lost']
  await tap()
  // With no look-up the phone can't know whether the save arrived, so it stays busy and doesn't
  // save again.
  lookUp = () => Promise.reject(new Error('request:fail'))
  await tap()
  expect([isPhoneRecordBusy(), stored]).toEqual([true, [talk]])
  lookUp = async () => {}
  await tap()
  expect([isPhoneRecordBusy(), stored]).toEqual([false, [talk]])
})

it('leaves it to its user when the account is changed while the server is asked for it', async () => {
  happens = ['lost']
  await tap()
  // This look-up never settles, so the account changes while it is still pending.
  lookUp = () => new Promise(() => {})
  await tap()
  await signIn('ben')
  expect([isPhoneRecordBusy(), stored]).toEqual([false, [talk]])
  lookUp = async () => {}
  await signIn('ann')
  await tap()
  expect([isPhoneRecordBusy(), stored]).toEqual([false, [talk]])
})

it('stores it once when the project is changed after a lost answer', async () => {
  happens = ['lost']
  await tap()
  // Not awaited, as its requests may need the fake clock that the next line moves. The project
  // changes only after that, and the talk must stay a single entry under project A.
  void feature('reviews')!.sendRunning()
  await pass(1000)
  estateId = 'B'
  await tap()
  expect([isPhoneRecordBusy(), stored]).toEqual([false, [talk]])
})
