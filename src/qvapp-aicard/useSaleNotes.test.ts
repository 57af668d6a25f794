/*
 * Runs the sale notes list inside simulated pages and counts or inspects its requests to a fake
 * backend. The hide and show hooks are fired by hand, standing for another page covering the list
 * and the user coming back. The tests cover when a return reloads the list, which list a chosen
 * filter belongs to, and what a late event does once the page shows again.
 */
import { createApp } from 'vue'
import { expect, it, onTestFinished, vi } from 'vitest'
import * as notes from '@/api/noteApi'
import { events } from '@/platform/events'
import * as pages from '@/platform/pages'
import { pageKey } from '@/platform/pages/hooks'
import { makePage, runHooks } from '@/platform/pages/stack'
import { useBackend } from '@/qv-base/testing/backend'
import { mountSetup } from '@/qv-base/testing/mount'
import { setSaleRecordingFilter } from '@/qvapp-beta/utils/storage'
import { useSaleNotes } from './useSaleNotes'

const cut = { id: '1', startTime: '2025-03-01 10:00:00', endTime: '2025-03-01 10:10:00' }

// The number is how many further list requests the return may cause. A rename and a cut together
// still give 1, because changes on a covered page merely set one flag.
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
])('after %s on another page, the list on return', async (_, happen, loads) => {
  const backend = useBackend({
    'POST /vorane-audio/app/note/recycle': ({ data }) => (data.idList[0] === '0' ? { code: '500' } : {}),
  })
  const page = makePage('')
  const app = createApp({ setup: () => (useSaleNotes(), () => null) })
  // The page has to be provided before mounting, since the hooks registered during setup belong to
  // it.
  app.provide(pageKey, page).mount(document.createElement('div'))
  const listed = () => backend.paths().filter(path => path.endsWith('/note/page')).length
  // The first load must be over before the page is hidden, or it could be mistaken for a reload.
  await vi.waitFor(() => expect(listed()).toBe(1))
  runHooks(page, 'hide')
  await happen()
  runHooks(page, 'show')
  // In the rows that expect 0 there is no request to wait for, so one timer turn gives an unwanted
  // one the chance to appear.
  await new Promise(resolve => setTimeout(resolve))
  expect(listed() - 1).toBe(loads)
  app.unmount()
  backend.end()
})

it('keeps a filter to the list for which it was chosen', async () => {
  const backend = useBackend({ 'POST /vorane-audio/app/note/page': { data: { content: [] } } })
  onTestFinished(backend.end)
  const opened = vi.spyOn(pages, 'openPage').mockResolvedValue({ ok: true } as never)
  onTestFinished(() => opened.mockRestore())
  const asked = () => backend.requests.map(({ data }) => [data.userId, data.hasBind])
  async function list(userId?: string) {
    const { page, result } = mountSetup(() => useSaleNotes(userId))
    await vi.waitFor(() => expect(result.record.isCompleted).toBe(true))
    return { page, result }
  }
  // Without `choose`, the user comes back from the filter page having changed nothing.
  async function filter({ page, result }: Awaited<ReturnType<typeof list>>, choose = () => {}) {
    await result.openFilter()
    runHooks(page, 'hide')
    choose()
    runHooks(page, 'show')
  }
  const own = await list()
  const unbound = [{ fieldCode: 'hasBind', defVal: ['false'] }]
  await filter(own, () => setSaleRecordingFilter(unbound))
  expect([own.result.moreSearch.value, asked().at(-1)]).toEqual([true, [undefined, 'false']])

  // Opening the filter from this list overwrites the stored conditions with its own empty ones.
  // The return then finds no difference, so the last request is still the first load, without
  // hasBind.
  const colleague = await list('9013')
  await filter(colleague)
  expect([colleague.result.moreSearch.value, asked().at(-1)]).toEqual([false, ['9013', undefined]])
  // This return does not come from the filter page, so the list keeps its own conditions and
  // ignores the stored ones, which the colleague's list has emptied.
  runHooks(own.page, 'hide')
  runHooks(own.page, 'show')
  expect(own.result.moreSearch.value).toBe(true)
  // The next day.
  expect((await list()).result.moreSearch.value).toBe(false)
  expect(asked().at(-1)).toEqual([undefined, undefined])
})

it('reloads the list when a binding is saved only after its page was left', async () => {
  const backend = useBackend({ 'POST /vorane-audio/app/note/page': { data: { content: [] } } })
  onTestFinished(backend.end)
  const { page, result } = mountSetup(() => useSaleNotes())
  runHooks(page, 'hide')
  runHooks(page, 'show')
  await vi.waitFor(() => expect(result.record.isCompleted).toBe(true))
  // The page is visible again by now, so the event has to reload at once: no later return would do
  // it.
  events.emit('bindResult', { success: true, audioId: '1' })
  await vi.waitFor(() => expect(backend.requests).toHaveLength(2))
})
