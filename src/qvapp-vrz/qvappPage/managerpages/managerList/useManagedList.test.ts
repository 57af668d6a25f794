import { afterEach, expect, it, vi } from 'vitest'
import { pageUrl } from '@/platform/pages'
import { mount, mountSetup } from '@/qv-base/testing/mount'
import { answerWith } from '@/qvapp-vrz/testing/answerWith'
import ManagerList from './index.page.vue'
import { managerListTypes } from './listTypes'
import { useManagedList } from './useManagedList'

vi.mock('virtua/vue', () => ({
  Virtualizer: (props: any, { slots }: any) => props.data.map((item: unknown) => slots.default({ item })),
}))
afterEach(() => void vi.restoreAllMocks())

const open = () => mountSetup(() => useManagedList(() => managerListTypes[1]!)).result

it('keeps to the status chosen before the first list and the filter options have come', async () => {
  let arrive!: (page: object) => void
  const late = new Promise(resolve => (arrive = resolve))
  const sent = answerWith({
    '/consultant-tree': () => late,
    '/manage': ({ cusStatus }: any) =>
      cusStatus.length ? { data: [{ oppId: '2', name: '荆溪' }], totalPages: 1 } : late,
  })
  const { page, root, tap } = mount(ManagerList, {}, pageUrl('', { type: 1 }))
  page.scroller.value = root.firstElementChild as HTMLElement
  await tap('首访')
  await expect.poll(() => root.textContent).toContain('荆溪')
  arrive({ data: [{ oppId: '1', name: '荆楚' }], totalPages: 1 })
  await new Promise(done => setTimeout(done))
  expect(root.textContent).toContain('荆溪')
  expect(sent('/manage').map(({ cusStatus }) => cusStatus)).toEqual([[], [31]])
})

it.each([
  ['allocation', false],
  ['stage', false],
  ['exemption', true],
  ['guest', true],
] as const)(
  'after the batch action "%s" nobody is chosen, and batch mode goes on: %s',
  async (action, goesOn) => {
    answerWith({ '/manage': { data: [{ oppId: '1' }], totalPages: 1 } })
    const { batch, filterChange, follow } = open()
    await filterChange()
    batch.setMode(true)
    batch.selectedCard('1')
    await follow({ action, data: { isBatch: true } })
    expect([batch.isAllAction, batch.ids.size]).toEqual([goesOn, 0])
  },
)
