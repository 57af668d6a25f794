import { h, type SetupContext } from 'vue'
import { expect, it, vi } from 'vitest'
import { mount } from '@/qv-base/testing/mount'
import { provideVoiceDetail, type VoiceDetail } from '../context'
import PageActionSheets from './PageActionSheets.vue'

let succeed = () => {}
vi.mock('@/qvapp-aicard/saleNote/components/CutTimePop.vue', () => ({
  default: {
    emits: ['cutSuccess'],
    setup(_: object, { emit, expose }: SetupContext<['cutSuccess']>) {
      expose({ open() {} })
      succeed = () => emit('cutSuccess')
      return () => null
    },
  },
}))

it('reloads a recording that was cut, but not the next one', () => {
  const onPageChange = vi.fn(async () => {})
  let detail!: VoiceDetail
  let sheets!: InstanceType<typeof PageActionSheets>
  mount({
    setup() {
      detail = provideVoiceDetail()
      detail.offer({ onPageChange })
      return () => h(PageActionSheets, { ref: view => void (sheets = view as never) })
    },
  })
  detail.audioIds = ['1', '2']
  sheets.cutAudio()
  succeed()
  expect(onPageChange).toHaveBeenCalledWith(1)
  detail.activeAudioIndex = 1
  succeed()
  expect(onPageChange).toHaveBeenCalledTimes(1)
})
