import { expect, it, onTestFinished, vi } from 'vitest'
import { createApp } from 'vue'
import { useBackend } from '@/qv-base/testing/backend'
import ReceptionTodoSheet from './components/ReceptionTodoSheet.vue'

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

it('keeps the question for the second party when a part of the first one is bound', async () => {
  const todoInfoList = [
    reception('morning', visitor('甲', '10:00'), visitor('乙', '10:01')),
    reception('noon', visitor('丙', '13:00'), visitor('丁', '13:01')),
  ]
  const backend = useBackend({
    'GET /vorane-audio/app/virtually/visit/virtually-today-todo:all': { data: { todoInfoList } },
  })
  const root = document.createElement('div')
  const app = createApp(ReceptionTodoSheet, { visible: true })
  app.mount(root)
  onTestFinished(() => {
    app.unmount()
    backend.end()
  })
  const tap = (text: string) =>
    vi.waitFor(() =>
      [...root.querySelectorAll('button')].find(one => one.textContent!.trim().startsWith(text))!.click(),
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
