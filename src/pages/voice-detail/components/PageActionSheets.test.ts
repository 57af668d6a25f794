/*
 * Tests what the page's action sheets do once a recording has been cut or deleted. `open` mounts
 * them in a real page context with only the commands that a test offers, and the dialog for
 * cutting is a stub whose success the test triggers by hand.
 */
import { h, type SetupContext } from 'vue'
import { expect, it, onTestFinished, vi } from 'vitest'
import { goBackOrHome } from '@/composables/goBackOrHome'
import { useBackend } from '@/qv-base/testing/backend'
import { mount } from '@/qv-base/testing/mount'
import { provideVoiceDetail, type VoiceDetail } from '../context'
import PageActionSheets from './PageActionSheets.vue'

vi.mock('@/composables/goBackOrHome')
let succeed = () => {}
vi.mock('@/qvapp-aicard/saleNote/components/CutTimePop.vue', () => ({
  default: {
    emits: ['cutSuccess'],
    setup(_: object, { emit, expose }: SetupContext<['cutSuccess']>) {
      // The sheets call `open` on the dialog through its ref, so the stub has to expose one.
      expose({ open() {} })
      succeed = () => emit('cutSuccess')
      return () => null
    },
  },
}))

function open(commands: Parameters<VoiceDetail['offer']>[0]) {
  let detail!: VoiceDetail
  let sheets!: InstanceType<typeof PageActionSheets>
  const { tap } = mount({
    setup() {
      detail = provideVoiceDetail()
      detail.offer(commands)
      return () => h(PageActionSheets, { ref: view => void (sheets = view as never) })
    },
  })
  detail.audioIds = ['1', '2']
  return { detail, sheets, tap }
}

it('reloads a recording that was cut, but not the next one', () => {
  const onPageChange = vi.fn(async () => {})
  const { detail, sheets } = open({ onPageChange })
  sheets.cutAudio()
  succeed()
  // Pages count from 1, while `activeAudioIndex` counts from 0.
  expect(onPageChange).toHaveBeenCalledWith(1)
  // The user has moved on to the second recording before the success arrives; a reload now would
  // hit the wrong one.
  detail.activeAudioIndex = 1
  succeed()
  expect(onPageChange).toHaveBeenCalledTimes(1)
})

it('leaves the page of a recording that was moved to the recycle bin', async () => {
  const backend = useBackend()
  onTestFinished(backend.end)
  const { detail, sheets, tap } = open({ pause() {} })
  detail.isRecycle = true
  sheets.openMore()
  await tap('移至回收站')
  await tap('确定删除')
  await vi.waitFor(() => expect(backend.toasts).toEqual(['删除成功']))
  // The page may be left a while after the toast, so this waits up to 3 s instead of the default 1
  // s.
  await vi.waitFor(() => expect(goBackOrHome).toHaveBeenCalledOnce(), 3000)
})
