import { expect, it, onTestFinished, vi } from 'vitest'
import type { Component } from 'vue'
import { useBackend, type Answers } from '@/qv-base/testing/backend'
import { mount } from '@/qv-base/testing/mount'
import ReceptionTodoSheet from './components/ReceptionTodoSheet.vue'
import RecordingConfirmList from './components/RecordingConfirmList.vue'
import SimilarGroupCustomer from './components/SimilarGroupCustomer.vue'
import { useTodoSheet } from './useTodoSheet'

vi.mock('@/components/popup/Sheet.vue', async () => {
  const { h } = await import('vue')
  return {
    default: ({ visible }: { visible: boolean }, { slots }: any) => visible && h('div', slots.default()),
  }
})

const visitor = (name: string, clock: string) => ({
  id: name,
  visitInfo: { id: `order-${name}` },
  customerInfo: { name },
  startVisitTime: `2025-03-01 ${clock}:00`,
  preCutStartTime: `2025-03-01 ${clock}:00`,
})
const reception = (id: string, ...visitList: object[]) => ({
  relevanceVisit: { id, startVisitTime: '2025-03-01 09:00:00', endVisitTime: '2025-03-01 18:00:00' },
  visitList,
})

function open(component: Component, props: Record<string, unknown>, answers: Answers) {
  const backend = useBackend(answers)
  onTestFinished(backend.end)
  return { backend, ...mount(component, props) }
}

it('keeps the question for the second party when a part of the first one is bound', async () => {
  const todoInfoList = [
    reception('morning', visitor('甲', '10:00'), visitor('乙', '10:01')),
    reception('noon', visitor('丙', '13:00'), visitor('丁', '13:01')),
  ]
  const { root, tap } = open(
    ReceptionTodoSheet,
    { visible: true },
    { 'GET /vorane-audio/app/virtually/visit/virtually-today-todo:all': { data: { todoInfoList } } },
  )
  const shows = (...names: string[]) =>
    vi.waitFor(() =>
      expect(['甲', '乙', '丙', '丁'].filter(name => root.textContent!.includes(name))).toEqual(names),
    )

  await tap('是我本人接待')
  await shows('甲', '乙')
  await tap('乙')
  await tap('同组客户')
  await shows('丙', '丁')
  expect(root.textContent).toContain('疑似同组客户')
  await tap('全部非同组客户')
  await vi.waitFor(() => expect(root.textContent).toContain('确认录音时段'))
  await shows('乙')
})

it.each<[string, Component, string, string]>([
  ['party', SimilarGroupCustomer, 'similarCustomers', '同组客户'],
  ['recording', RecordingConfirmList, 'recordingItems', '确认绑定'],
])(
  'stays with the %s that the user has moved to while the one before is bound',
  async (_, Step, prop, text) => {
    let bound = (_: object) => {}
    const bind = 'POST /ai-voice/app/virtually/visit/group-bind-audios'
    const items = ['甲', '乙', '丙'].map(name => {
      const visitors = [visitor(name, '10:00')]
      return { ...reception(name, ...visitors), sameGroupVisitList: visitors }
    })
    const { backend, root, tap } = open(
      Step,
      { [prop]: items },
      { [bind]: () => new Promise(resolve => (bound = resolve)) },
    )
    await tap(text)
    await vi.waitFor(() => expect(backend.paths()).toEqual([bind]))
    await tap('下一个')
    bound({})
    await vi.waitFor(() => expect(root.textContent).toContain('待处理：2'))
    expect(['甲', '乙', '丙'].filter(name => root.textContent!.includes(name))).toEqual(['乙'])
  },
)

it('stays at the step of a sheet that was opened again while a visitor is still handed over', async () => {
  let done = (_: object) => {}
  const backend = useBackend({
    'GET /vorane-audio/app/virtually/visit/virtually-today-todo:all': {
      data: { todoInfoList: [reception('morning', visitor('甲', '10:00'))] },
    },
    'GET /ai-voice/app/virtually/visit/colleague-reception': () => new Promise(resolve => (done = resolve)),
  })
  onTestFinished(() => backend.end())
  const todo = useTodoSheet(() => '', vi.fn())
  await todo.init()
  todo.colleagueReceive([visitor('甲', '10:00')])
  const handedOver = todo.confirmChange('9')
  await vi.waitFor(() => expect(backend.paths().join()).toContain('colleague-reception'))
  todo.stop()
  await todo.init()
  todo.colleagueReceive([visitor('乙', '11:00')])
  done({})
  await handedOver
  expect(todo.contentType.value).toBe('changeReceiveConfirm')
})
