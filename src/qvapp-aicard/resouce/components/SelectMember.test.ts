/*
 * Runs the colleague picker through its two uses, mentioning somebody and sharing a case, against
 * a fake backend that filters names as a search would. The test holds the props in `state` and
 * takes `update:show` back, so `state.show` tells whether the picker has closed itself. `open`,
 * `tap` and `search` wait for the answers before they return.
 */
import { createApp, h, reactive } from 'vue'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { useBackend } from '@/qv-base/testing/backend'
import SelectMember from './SelectMember.vue'

// The list draws only rows that have a height, and here none has.
vi.mock('virtua/vue', () => ({
  // Calls the default slot for each row, whatever its height, so that `tap` finds the buttons.
  VList: (props: any, { slots }: any) =>
    h(
      'div',
      props.data.map((item: object) => slots.default({ item })),
    ),
}))

const everybody = [
  { userId: '1', userName: '王芳' },
  { userId: '2', userName: '李明' },
]
/**
 * Without a name in the request everybody matches, since each string includes the empty one.
 */
const answer = ({ data }: any) => ({
  data: everybody.filter(({ userName }) => userName.includes(data.userName ?? '')),
})
let backend: ReturnType<typeof useBackend>
let root: HTMLElement
let close: () => void
const confirmed = vi.fn()
const state = reactive<Record<string, any>>({})

beforeEach(() => {
  confirmed.mockClear()
  backend = useBackend({
    'POST /ai-voice/commentary/user/auth/list': answer,
    'POST /ai-voice/organization/user/Info/list': answer,
  })
  Object.assign(state, { show: false, sourceType: 'at', audioId: '7', pagesSourceType: '' })
  root = document.createElement('div')
  const app = createApp({
    render: () =>
      h(SelectMember, { ...state, 'onUpdate:show': now => (state.show = now), onConfirm: confirmed }),
  })
  app.mount(root)
  document.body.append(root)
  close = () => {
    app.unmount()
    root.remove()
  }
})
afterEach(() => {
  close()
  backend.end()
})
/**
 * Timers are real here, so a zero timeout lets the pending promises run first.
 */
const settle = () => new Promise(done => setTimeout(done))
async function open(more: object = {}) {
  Object.assign(state, { show: true, ...more })
  await settle()
}
async function tap(text: string) {
  // Takes the first button that contains the text, so a label must not be part of an earlier one.
  const found = [...root.querySelectorAll('button')].find(one => one.textContent!.includes(text))
  found!.click()
  await settle()
}
async function search(text: string) {
  const field = root.querySelector('input')!
  field.value = text
  field.dispatchEvent(new Event('input'))
  await settle()
  root.querySelector('form')!.dispatchEvent(new Event('submit'))
  await settle()
}

it('keeps who was picked before a search that does not find them', async () => {
  await open({ pagesSourceType: 'sharePage' })
  expect(backend.requests[0].data).toEqual({ audioId: '7', sourceType: 3 })
  await tap('王芳')
  await search('李')
  expect(root.textContent).not.toContain('王芳')
  await tap('李明')
  await tap('确认')
  // Wang was out of the list when the choice was confirmed, so the picker has to remember the
  // users themselves and not only the visible rows.
  expect(confirmed.mock.calls[0][0]).toMatchObject({ userIds: ['1', '2'], userList: everybody })
  expect(state.show).toBe(false)
  await open()
  // The search word survives closing and is sent again on the next opening.
  expect(backend.requests.at(-1)!.data.userName).toBe('李')
})

it('shares a case with somebody, and stays open until that is done', async () => {
  await open({ sourceType: 'share', caseShareRecordId: '78' })
  await tap('确认')
  // An empty choice is turned down with a toast, and the picker stays open.
  expect([backend.toasts, state.show]).toEqual([['未选择分享对象'], true])
  backend.answers['POST /ai-voice/share/case/user'] = { code: '500', msg: '分享失败' }
  await tap('李明')
  await tap('确认')
  expect([backend.toasts.at(-1), state.show]).toEqual(['分享失败', true])
  // Removing the refusal lets the same choice succeed without picking again.
  delete backend.answers['POST /ai-voice/share/case/user']
  await tap('确认')
  expect(backend.requests.at(-1)!.data).toEqual({ caseShareRecordId: '78', toUserIds: ['2'] })
  expect([backend.toasts.at(-1), state.show]).toEqual(['分享成功', false])
})

it('lists nobody to mention without a recording', async () => {
  await open({ audioId: '' })
  expect(backend.requests).toEqual([])
})
