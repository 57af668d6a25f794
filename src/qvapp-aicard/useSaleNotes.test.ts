import { createApp } from 'vue'
import { expect, it, onTestFinished, vi } from 'vitest'
import * as notes from '@/api/noteApi'
import { events } from '@/platform/events'
import { pageKey } from '@/platform/pages/hooks'
import { makePage, runHooks } from '@/platform/pages/stack'
import { useBackend } from '@/qv-base/testing/backend'
import { mountSetup } from '@/qv-base/testing/mount'
import { setSaleRecordingFilter } from '@/qvapp-beta/utils/storage'
import { useSaleNotes } from './useSaleNotes'

const cut = { id: '1', startTime: '2025-03-01 10:00:00', endTime: '2025-03-01 10:10:00' }

it.each<[string, () => unknown, number]>([
  ['nothing', () => {}, 0],
  ['a refused deletion', () => notes.moveAudiosToRecycle(['0']).catch(() => {}), 0],
  ['a binding', () => events.emit('bindResult', { success: true, audioId: '1' }), 1],
  ['a deletion', () => notes.moveAudiosToRecycle(['1']), 1],
  ['a restored recording', () => notes.restoreAudios(['1']), 1],
  [
    'a new name and a cut',
    () => Promise.all([notes.changeShowName({ id: '1', showName: 'a' }), notes.cutRecording(cut)]),
    1,
  ],
  ['a new filter', () => setSaleRecordingFilter([{ fieldCode: 'warn', defVal: ['true'] }]), 1],
])('after %s on another page, the list on return', async (_, happen, loads) => {
  const backend = useBackend({
    'POST /vorane-audio/app/note/recycle': ({ data }) => (data.idList[0] === '0' ? { code: '500' } : {}),
  })
  setSaleRecordingFilter([])
  const page = makePage('')
  const app = createApp({ setup: () => (useSaleNotes().updateSaleRecordingList(), () => null) })
  app.provide(pageKey, page).mount(document.createElement('div'))
  const listed = () => backend.paths().filter(path => path.endsWith('/note/page')).length
  await vi.waitFor(() => expect(listed()).toBe(1))
  runHooks(page, 'hide')
  await happen()
  runHooks(page, 'show')
  await new Promise(resolve => setTimeout(resolve))
  expect(listed() - 1).toBe(loads)
  app.unmount()
  backend.end()
})

it('reloads the list when a binding is saved only after its page was left', async () => {
  const backend = useBackend({ 'POST /vorane-audio/app/note/page': { data: { content: [] } } })
  onTestFinished(backend.end)
  const { page, result } = mountSetup(() => useSaleNotes())
  result.updateSaleRecordingList()
  runHooks(page, 'hide')
  runHooks(page, 'show')
  await vi.waitFor(() => expect(result.record.isCompleted).toBe(true))
  events.emit('bindResult', { success: true, audioId: '1' })
  await vi.waitFor(() => expect(backend.requests).toHaveLength(2))
})
