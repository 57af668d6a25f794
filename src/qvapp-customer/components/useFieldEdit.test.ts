import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import type { CustomerTagField } from '@/api/customerApi'
import { chosenLeaves, syncByActiveIds } from '@/components/picker/treeChoice'
import { events } from '@/platform/events'
import { standIn } from '@/platform/phone'
import { useBackend } from '@/qv-base/testing/backend'
import { useFieldEdit } from './useFieldEdit'

const options = 'POST /customer/field/value/cfg/list-by-field'
const submit = 'POST /customer/customer/portrait/submit'
const opened: string[] = []
let backend: ReturnType<typeof useBackend>
let putBack: () => void

beforeEach(() => {
  opened.length = 0
  // Records the address instead of navigating, and reports success.
  putBack = standIn('pages', { openPage: async (url: string) => (opened.push(url), { ok: true }) })
  backend = useBackend({ [options]: { data: [{ id: '2', value: '三房' }] } })
})
afterEach(() => {
  backend.end()
  putBack()
})

/**
 * `field` is spread last, so each test sets only what matters to it. Without a `bizValueType` the
 * field is treated as text and loads no options.
 */
function edit(field: object) {
  const saved = vi.fn()
  const subject = { vorId: '1', field: { fieldId: '302', tagName: '意向户型', ...field } }
  return { saved, ...useFieldEdit(() => subject, saved) }
}

// This code is handled before anything is loaded, so the editor must stay closed.
it('sends the intent level to its own page', async () => {
  const { openPankeEdit, editor } = edit({ code: 'intent_level' })
  await openPankeEdit()
  expect(opened).toEqual(['/qvapp-customer/intent/index?id=1'])
  expect(editor.visible).toBe(false)
})

// A choice field needs its options, so their failure rejects the whole loading and the server's
// message is shown instead of an editor.
it('opens no editor without its options', async () => {
  backend.answers[options] = { code: '500', msg: '系统繁忙' }
  const { openPankeEdit, editor } = edit({ bizValueType: 1 })
  await openPankeEdit()
  expect(editor.visible).toBe(false)
  expect(backend.toasts.at(-1)).toBe('系统繁忙')
})

// An empty text is a real change: it is sent as `fieldValue` '' rather than left out, and both
// `saved` and the event hear of it.
it('clears a field on the server, and tells whom it may concern which one', async () => {
  const heard = vi.fn()
  const stop = events.on('changeValue', heard)
  const { openPankeEdit, submitPortraitEdit, saved, editor } = edit({ tagValue: '三房' })
  await openPankeEdit()
  await submitPortraitEdit({ value: '' })
  stop()
  expect(backend.requests.at(-1)?.data).toEqual({ vorId: '1', fieldId: '302', fieldValue: '' })
  expect(saved).toHaveBeenCalledWith('302', expect.objectContaining({ tagValue: '', valueId: '' }))
  expect(heard).toHaveBeenCalledWith(expect.objectContaining({ vorId: '1', fieldId: '302', value: '' }))
  expect(editor.visible).toBe(false)
})

// The refusal arrives before any follow-up step, so `saved` is never called. The loading state
// must end all the same.
it('keeps the editor and its entry when the server refuses', async () => {
  backend.answers[submit] = { code: '403', msg: '没有权限' }
  const { openPankeEdit, submitPortraitEdit, saved, editor } = edit({ tagValue: '三房' })
  await openPankeEdit()
  await submitPortraitEdit({ value: '四房' })
  expect(editor.visible).toBe(true)
  expect(saved).not.toHaveBeenCalled()
  expect(backend.toasts).toEqual(['没有权限'])
  expect(backend.isLoading()).toBe(false)
})

it('closes the editor before the records are read anew, and takes the next change', async () => {
  const { openPankeEdit, submitPortraitEdit, saved, editor } = edit({ tagValue: '三房' })
  // This promise never settles. If saving waited for it, the editor would stay open and the second
  // change would never be sent.
  saved.mockReturnValue(new Promise(() => {}))
  await openPankeEdit()
  // Not awaited, because the test watches the editor close in the meantime.
  void submitPortraitEdit({ value: '四房' })
  await vi.waitFor(() => expect(editor.visible).toBe(false))
  await submitPortraitEdit({ value: '两房' })
  expect(backend.requests.at(-1)?.data.fieldValue).toBe('两房')
})

// The first, empty choice stops at the toast and leaves the editor open. The second sends its
// leaf's id and closes it.
it('asks for a choice in a required tree before it sends anything', async () => {
  const { openPankeEdit, selectedTree, editor } = edit({ bizValueType: 9, required: 1 })
  await openPankeEdit()
  await selectedTree({ values: [] })
  expect(backend.toasts).toEqual(['至少选择一个选项'])
  expect(editor.visible).toBe(true)
  await selectedTree({ values: [{ id: '2', value: '三房', name: '三房', path: '三房' }] })
  expect(backend.requests.at(-1)?.data.valueIds).toEqual(['2'])
  expect(editor.visible).toBe(false)
})

// The field's text is not among the loaded options, which hold only one other value. Handing the
// tree's own selection back unchanged yields no id to send, so the editor closes without a
// request.
it('deletes no leaf that is only known by its text', async () => {
  const { openPankeEdit, selectedTree, editor, tree } = edit({ bizValueType: 9, tagValue: '跃层' })
  await openPankeEdit()
  await selectedTree({ values: chosenLeaves(syncByActiveIds(tree.value!.list, tree.value!.activeIds)) })
  expect(backend.paths()).not.toContain(submit)
  expect(editor.visible).toBe(false)
})

// The subject is read once on opening. Switching to field 302 while the options of 301 are pending
// must not redirect the save.
it('saves to the field that was edited when its options come late and another field is on show', async () => {
  const saved = vi.fn()
  let field: CustomerTagField = { fieldId: '301', tagName: '置业目的', bizValueType: 1 }
  // Replaced by the promise's own `resolve` as soon as the options are requested, which lets the
  // test decide when they arrive.
  let answer = (_: object) => {}
  backend.answers[options] = () => new Promise(resolve => (answer = resolve))
  const { openPankeEdit, submitPortraitEdit } = useFieldEdit(() => ({ vorId: '1', field }), saved)
  const opened = openPankeEdit()
  // Only after the request has gone out does `answer` release it; called earlier, it would do
  // nothing.
  await vi.waitFor(() => expect(backend.requests).toHaveLength(1))
  field = { fieldId: '302', tagName: '意向户型', bizValueType: 1 }
  answer({ data: [{ id: '7', value: '自住' }] })
  await opened
  await submitPortraitEdit({ value: '自住' })
  expect(backend.requests.at(-1)?.data.fieldId).toBe('301')
  expect(saved).toHaveBeenCalledWith('301', expect.anything())
})
