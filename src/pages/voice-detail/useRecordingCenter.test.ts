import { createApp } from 'vue'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { useBackend } from '@/qv-base/testing/backend'
import { provideVoiceDetail, type VoiceDetail } from './context'
import { useRecordingCenter } from './useRecordingCenter'
import { useTranscript } from './useTranscript'

const audio = '/vorane-audio/app/audios/7'
const record = {
  audioId: 7,
  audioShowName: '周会',
  businessScene: 'meeting',
  fileId: { id: '70', url: '' },
  userInfo: { id: 9, name: '许诺' },
  talkRatio: [],
  durationInfo: { duration: '5000' },
  deviceInfo: null,
}
const sentence = { role: 'a', beginTime: '0', endTime: '900', text: '好' }

let backend: ReturnType<typeof useBackend>
let detail: VoiceDetail
let centre: ReturnType<typeof useRecordingCenter>
let leave: () => void

beforeEach(() => {
  vi.useFakeTimers()
  backend = useBackend({
    [`GET ${audio}`]: { data: { ...record, status: 'SUCCESS' } },
    'GET /vorane-audio/audios/7/source/download': { data: { url: '/7.mp3' } },
    [`GET ${audio}/transcription/8`]: {
      data: { audioId: '7', roleVoiceMap: null, talkRatios: [], texts: [sentence] },
    },
  })
  const app = createApp({
    setup() {
      detail = provideVoiceDetail()
      detail.offer({ ...useTranscript(), getFetchParams: () => ({}) })
      centre = useRecordingCenter()
      detail.add('kinds', { id: 'centre', ...centre })
      return () => null
    },
  })
  app.mount(document.createElement('div'))
  leave = () => app.unmount()
  Object.assign(detail, { options: { sourceType: 'recording-center', id: '7' }, audioIds: ['7'] })
})
afterEach(() => {
  leave()
  backend.end()
  vi.restoreAllMocks()
  vi.useRealTimers()
})
const answer = (more: object) => (backend.answers[`GET ${audio}`] = { data: { ...record, ...more } })
const asked = () => backend.paths().filter(path => path === `GET ${audio}`).length
const later = () => vi.advanceTimersByTimeAsync(10_000)

it('follows a transcription to its text, and asks no more', async () => {
  answer({ status: 'PROCESSING' })
  await centre.load()
  expect([detail.audioInfo.fileId.url, detail.audioInfo.status]).toEqual(['/7.mp3', 1])
  answer({ status: 'SUCCESS' })
  await later()
  expect(detail.transcriptInfo.texts).toMatchObject([{ beginTime: 0, endTime: 900, text: '好' }])
  const before = asked()
  await later()
  expect([before, asked()]).toEqual([2, 2])
  expect(backend.paths().filter(path => path.includes('download'))).toHaveLength(1)
})

it.each([
  ['WAIT_SUBMIT', 'interview', 1, 'waiting'],
  [0, 'meeting', 4, 'loading'],
  ['PROCESSING', 'interview', 4, 'loading'],
])('a recording at %j in the scene %s', async (status, businessScene, times, state) => {
  answer({ status, businessScene })
  await centre.load()
  await later()
  expect([asked(), detail.transcriptState]).toEqual([times, state])
})

it('says what is wrong: no record, a broken one, no sound, no text', async () => {
  backend.answers[`GET ${audio}`] = { code: '500' }
  expect(await centre.load()).toBe(false)
  expect(detail.failure?.desc).toBe('录音详情加载失败，请稍后重试')
  answer({ status: 'DONE' })
  await centre.load()
  expect(detail.failure?.desc).toBe('录音详情数据异常')

  answer({ status: 'SUCCESS' })
  backend.answers['GET /vorane-audio/audios/7/source/download'] = { data: { url: '' } }
  backend.answers[`GET ${audio}/transcription/8`] = { data: { audioId: '7' } }
  await centre.load()
  expect(detail.failure).toBeUndefined()
  expect([detail.playbackError, detail.transcriptState]).toEqual(['录音暂时无法播放', 'failed'])
})

it('transcribes again, and keeps the state when the service refuses', async () => {
  const retry = `POST ${audio}/transcriptions/re-asr`
  answer({ status: 'FAILED' })
  await centre.load()
  backend.answers[retry] = { data: { status: 'FAILED', errorMessage: '录音中没有识别到语音' } }
  await centre.retryTranscription()
  expect([backend.toasts, detail.audioInfo.status]).toEqual([['录音中没有识别到语音'], 5])

  // Done, says the service, but without a text yet.
  backend.answers[retry] = { data: { status: 'SUCCESS', resultAvailable: false } }
  await centre.retryTranscription()
  expect(detail.audioInfo.status).toBe(1)
  answer({ status: 'SUCCESS' })
  await later()
  expect(detail.transcriptInfo.texts).toHaveLength(1)
})
