/*
 * Goes through a phone call from the user's task list: tap 去跟进 on a row, then 拨打电话, and see which
 * number is dialled and whether the call is recorded. The backend's answers and the dialling are
 * replaced, so a test can hold an answer back or let it fail. The cases cover a slow record,
 * numbers completed or corrected from the server, and numbers that must not be dialled.
 */
import { expect, it, onTestFinished, vi } from 'vitest'
import { standIn } from '@/platform/phone'
import { useBackend, type Answers } from '@/qv-base/testing/backend'
import { mount } from '@/qv-base/testing/mount'
import MyTaskList from './MyTaskList.vue'

const recorded = 'POST /customer/follow/phone-record'

/**
 * The position serves as id and 0 as status unless the row brings its own; `answers` may replace
 * the page of tasks as well as add to it.
 */
function open(rows: object[], answers: Answers = {}) {
  const content = rows.map((row, at) => ({ id: String(at), status: 0, ...row }))
  const backend = useBackend({
    'POST /follow/follow-task/app/mine-page': { data: { content, total: rows.length } },
    ...answers,
  })
  onTestFinished(backend.end)
  const dialled: string[] = []
  // Dialling only notes the number. What `standIn` returns is run at the end of the test.
  onTestFinished(standIn('apps', { dial: async (phone: string) => void dialled.push(phone) }))
  const props = { visible: true, initialStatus: '', targetTaskId: '', targetBatchId: '' }
  return { backend, dialled, ...mount(MyTaskList, props) }
}

it('dials the next customer while the record of the last call is still being saved', async () => {
  const rows = ['1', '2'].map(vorId => ({ vorId, customerPhone: `1390000000${vorId}` }))
  // This promise never settles, so a list that waited for the record would never reach the second
  // number.
  const { dialled, tap } = open(rows, { [recorded]: () => new Promise(() => {}) })
  for (const at of [0, 1]) {
    await tap('去跟进', at)
    await tap('拨打电话')
    await expect.poll(() => dialled).toHaveLength(at + 1)
  }
})

const onFile = 'GET /customer/customer/detail/info/phone'
const clues = 'POST /customer/clue/page'

// The rows give a name, the task, the server's answers and the number expected. Area 00852 and
// '9123 4567' make +85291234567: the leading 00 turns into + and the space goes. Area 0086 adds
// nothing to 13900000002. In the last row no answer comes, and the task's own number is dialled.
it.each<[string, object, Answers, string]>([
  [
    'with the area on file',
    { vorId: '1', customerPhone: '66123456' },
    { [onFile]: { data: { cusPhone: '66123456', internationalAreaCode: '00852' } } },
    '+85266123456',
  ],
  [
    'with the area of a clue',
    { clueId: '7', customerPhone: '9123 4567' },
    { [clues]: { data: { content: [{ id: 7, cluePhone: '9123 4567', internationalAreaCode: '00852' }] } } },
    '+85291234567',
  ],
  [
    'as a colleague has corrected it',
    { vorId: '1', customerPhone: '13900000001' },
    { [onFile]: { data: { cusPhone: '13900000002', internationalAreaCode: '0086' } } },
    '13900000002',
  ],
  [
    'at once, although the server does not answer',
    { vorId: '1', customerPhone: '13900000001' },
    { [onFile]: () => new Promise(() => {}) },
    '13900000001',
  ],
])('dials a number %s', async (_, row, answers, number) => {
  const { backend, dialled, tap } = open([row], answers)
  await tap('去跟进')
  // Nobody taps before an answer that comes at once.
  await vi.waitFor(() => expect(backend.paths()).toContain(Object.keys(answers)[0]))
  // The request is known to have been made, but its answer still has to arrive; one turn of the
  // event loop lets it reach the component before the tap.
  await new Promise(done => setTimeout(done))
  await tap('拨打电话')
  // The record is part of the expectation: a dialled call must also be reported.
  await vi.waitFor(() => expect(backend.paths()).toContain(recorded))
  expect(dialled).toEqual([number])
})

// A number on file such as V8A-1 is not dialled. Nor is the eight-digit 66123456 when the lookup
// of its area fails, unlike the eleven-digit number above that goes out without an answer.
it.each<[string, Answers]>([
  ['became virtual', { [onFile]: { data: { cusPhone: 'V8A-1' } } }],
  ['has no known area', { [onFile]: new Error('offline') }],
])('records no call to a number that %s', async (_, answers) => {
  const { backend, dialled, tap } = open([{ vorId: '1', customerPhone: '66123456' }], answers)
  await tap('去跟进')
  await tap('拨打电话')
  // Waiting for the message proves that the tap was handled; otherwise the two checks below could
  // pass before anything had happened.
  await vi.waitFor(() => expect(backend.toasts).toHaveLength(1))
  expect(dialled).toEqual([])
  expect(backend.paths()).not.toContain(recorded)
})
