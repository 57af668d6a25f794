import type { RecordingAudio, TenantDeviceGroup } from '@/api/badgeSyncApi'
import { partCount, type PlannedFile } from '@/qv-base/utils/partUpload'
import type { TrialClock } from './clock'

interface Recorded {
  sn: number
  fileName: string
  startTime: number
  size: number
  text: string
}
interface Plan {
  fileId: string
  parts: (string | undefined)[]
  isWhole: boolean
  isExpired: boolean
}
type Trouble = 'lostRequest' | 'lostAnswer' | 'refused' | 'late' | 'withoutData' | 'sessionEnded'

/** The services that the sync asks, and what they must hold in the end. */
export class TrialServer {
  isOnline = true
  isReachable = () => true
  currentUser = () => ''
  endSession = () => {}
  refusesAudioOf = ''
  /** What happens to the next requests. */
  troubles: Trouble[] = []
  audios: (RecordingAudio & { uploadRecordId: string; text: string })[] = []
  expected = new Map<string, { mac: string; text: string }>()
  faults: string[] = []
  private bindings: { userId: string; estateId: string; mac: string }[] = []
  private plans = new Map<string, Plan>()
  private count = 0

  constructor(private readonly clock: TrialClock) {}

  /** In place of the panel that the user had there. */
  bind(userId: string, estateId: string, mac: string) {
    this.unbind(userId, estateId)
    this.bindings.push({ userId, estateId, mac })
  }
  unbind(userId: string, estateId: string) {
    this.bindings = this.bindings.filter(bound => bound.userId !== userId || bound.estateId !== estateId)
  }
  private key = (
    mac: string,
    { sn, fileName, startTime, size }: Omit<Recorded, 'text' | 'startTime'> & { startTime: unknown },
  ) => [mac, sn, fileName, Math.round(Number(startTime) / 1000), size].join('|')

  expect(mac: string, recorded: Recorded) {
    this.expected.set(this.key(mac, recorded), { mac, text: recorded.text })
  }
  keyOf = (audio: RecordingAudio) =>
    this.key(audio.deviceMac, { ...audio, startTime: Number(audio.startTime) * 1000 })

  expireAddresses() {
    for (const plan of this.plans.values()) plan.isExpired = !plan.isWhole
  }

  private async answer<T>(work: () => T | { code: string; msg: string }, lost: () => T): Promise<any> {
    const trouble = this.troubles.shift()
    const pause = (ms: number) => new Promise<void>(done => void this.clock.setTimeout(done, ms))
    await pause(trouble === 'late' ? 25_000 : 120)
    if (!this.isOnline || !this.isReachable() || trouble === 'lostRequest') return lost()
    if (trouble === 'refused')
      return { code: '500', msg: 'refused', error: { code: '500', message: 'refused' } }
    if (trouble === 'sessionEnded') {
      this.endSession()
      return { code: 401, error: { code: 401 } }
    }
    const result = work()
    await pause(80)
    if (trouble === 'withoutData') return { code: '0', data: {} }
    return trouble === 'lostAnswer' || !this.isOnline ? lost() : result
  }

  deviceList(): Promise<{ error?: any; data?: TenantDeviceGroup[] }> {
    const userId = this.currentUser()
    return this.answer(
      () => ({
        data: this.bindings
          .filter(bound => bound.userId === userId)
          .map(({ estateId, mac }) => ({
            estateId,
            deviceInfoList: [{ deviceNo: mac.toLowerCase(), deviceCategoryCode: 'DEVICE_BACKPLANE' }],
          })),
      }),
      () => ({ error: { code: '-88' } }) as any,
    )
  }

  prepare({ fileSize, partSize }: PlannedFile) {
    const partNumber = partCount(fileSize, partSize)
    return this.answer(
      () => {
        const fileId = `file${++this.count}`
        this.plans.set(fileId, {
          fileId,
          parts: Array(partNumber).fill(undefined),
          isWhole: false,
          isExpired: false,
        })
        const preSignedUrls = Array.from({ length: partNumber }, (_, part) => `${fileId}/${part}`)
        return {
          code: '0',
          data: { fileId, uploadId: `up-${fileId}`, previewUrl: '', preSignedUrls, headers: {} },
        }
      },
      () => ({ code: '-88' }) as any,
    )
  }

  receive(url: string, bytes: string) {
    return this.answer(
      () => {
        const [fileId, part] = url.split('/')
        const plan = this.plans.get(fileId)!
        if (plan.isExpired) return { code: '403' }
        plan.parts[Number(part)] = bytes
        return { code: '0' }
      },
      () => ({ code: '-1' }),
    )
  }

  complete(fileId: string) {
    return this.answer(
      () => {
        const plan = this.plans.get(fileId)!
        if (plan.parts.includes(undefined)) return { code: '500' }
        plan.isWhole = true
        return { code: '0' }
      },
      () => ({ code: '-88' }),
    )
  }

  createAudio(recording: RecordingAudio): Promise<{ error?: any; data?: { uploadRecordId: string } }> {
    return this.answer(
      () => {
        const key = this.keyOf(recording)
        if (recording.fileName === this.refusesAudioOf) return { error: { code: 'NO_AUDIO', message: 'no' } }
        const known = this.audios.find(audio => this.keyOf(audio) === key)
        if (known) return { data: { uploadRecordId: known.uploadRecordId } }
        const plan = this.plans.get(recording.fileId)
        const uploadRecordId = `audio${++this.count}`
        if (!plan?.isWhole) this.faults.push(`${uploadRecordId} has no whole file`)
        this.audios.push({ ...recording, uploadRecordId, text: plan?.parts.join('') ?? '' })
        return { data: { uploadRecordId } }
      },
      () => ({ error: { code: '-88', message: 'offline' } }) as any,
    )
  }
}
