import { afterEach, expect, it, vi } from 'vitest'
import { mountSetup } from '@/qv-base/testing/mount'
import { answerWith } from '@/qvapp-vrz/testing/answerWith'
import { managerListTypes } from './listTypes'
import { useManagedList } from './useManagedList'

afterEach(() => void vi.restoreAllMocks())

const open = () => mountSetup(() => useManagedList(() => managerListTypes[1]!)).result

it('loads the list once, also when the user filters it before the options are there', async () => {
  const sent = answerWith({ '/manage': { data: [{ oppId: '1' }], totalPages: 1 } })
  const managed = open()
  managed.status.value = 31
  await managed.filterChange()
  await managed.start()
  expect(sent('/manage').map(({ cusStatus }) => cusStatus)).toEqual([[31]])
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
    const { batch, start, follow } = open()
    await start()
    batch.setMode(true)
    batch.selectedCard('1')
    await follow({ action, data: { isBatch: true } })
    expect([batch.isAllAction, batch.ids.size]).toEqual([goesOn, 0])
  },
)
