import { createApp } from 'vue'
import { afterEach, expect, it, vi } from 'vitest'
import { pageStack, replacePage, usePage } from '@/platform/pages'
import { answerWith, failsWith } from '@/qvapp-vrz/testing/answerWith'
import { useApplySubmit } from './useApplySubmit'

vi.mock('@/platform/dialogs')
vi.mock('@/platform/pages', async original => ({
  ...(await original()),
  replacePage: vi.fn(),
  pageStack: vi.fn(),
}))
vi.mock('@/utils/throttle', () => ({ debounce: (run: unknown) => run }))
afterEach(() => vi.resetAllMocks())

it.each([
  ['makes way for the confirmation', true, { delayHour: 24 }, [1, 1]],
  ['waits while another page is open above it', false, { delayHour: 24 }, [1, 0]],
  ['can be sent again after a refusal', true, failsWith('400'), [2, 0]],
  ['counts as sent when only its answer was lost', true, failsWith('-88'), [1, 1]],
  ['is sent again when it was changed after that', true, failsWith('-88'), [2, 0], { address: '新地址' }],
])('a sent form %s', async (_, isOnTop, answer, expected, change?: object) => {
  const sent = answerWith({
    '/app/add': answer,
    '/auditing-apply': '7',
    '/app/detail': { customers: [{ oppId: '1' }] },
  })
  const root = document.createElement('div')
  let saveData = async () => {}
  const app = createApp({
    setup() {
      const { entry } = usePage()
      vi.mocked(pageStack).mockReturnValue(isOnTop ? [entry] : [{ ...entry, id: -1 }])
      const application = () => ({
        customers: [{ oppId: '1', name: '', phones: '', ...(sent('/app/add').length ? change : {}) }],
        applyDetailReqs: [{ houseId: 'h' }],
        detailApplyType: 50 as const,
      })
      ;({ saveData } = useApplySubmit({
        check: () => undefined,
        application,
        successQuery: () => ({}),
      }) as any)
      return () => null
    },
  })
  app.mount(root)
  await saveData()
  await saveData()
  expect([sent('/app/add').length, vi.mocked(replacePage).mock.calls.length]).toEqual(expected)
  app.unmount()
})
