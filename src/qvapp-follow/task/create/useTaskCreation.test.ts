/*
 * Runs the task form's logic without its page, against a backend that can lose one create request
 * or its answer. The tests cover what a retry stores, how conditions follow the customer type, and
 * whether a list hears of a task that was saved after the form had gone. openForm fills in just
 * enough for validateForm to pass.
 */
import dayjs from 'dayjs'
import { expect, it, onTestFinished } from 'vitest'
import { nextTick } from 'vue'
import { usePageAnswer } from '@/composables/usePageAnswer'
import { useBackend } from '@/qv-base/testing/backend'
import { mountSetup } from '@/qv-base/testing/mount'
import { useTaskCreation } from './useTaskCreation'

/** A server that creates one task for each token. */
function openForm(loses: 'nothing' | 'the request' | 'the answer', query = '') {
  const tasks: Record<string, unknown>[] = []
  const backend = useBackend({
    'POST /follow/follow-task/v2/estimate': { data: { totalCount: 1 } },
    'POST /follow/follow-task/v2/create': ({ data }) => {
      const lost = loses
      // Only the first create is lost, so the retry gets through.
      loses = 'nothing'
      // A lost answer still stores the task, which is how a retry with the same token can meet a
      // task that already exists.
      if (lost !== 'the request' && !tasks.some(task => task.clientToken === data.clientToken))
        tasks.push(data)
      return lost === 'nothing' ? {} : new Error('lost')
    },
  })
  onTestFinished(backend.end)
  const page = mountSetup(useTaskCreation, query)
  Object.assign(page.result.form.value, {
    name: '回访',
    taskTimeRange: [1, 2].map(day => dayjs().add(day, 'day').format('YYYY-MM-DD HH:mm')),
    followMethods: ['phone'],
  })
  return { ...page, ...page.result, backend, tasks }
}

it.each([
  ['the request', '特价房', ['特价房']],
  ['the answer', '回访', ['回访']],
  // The server takes a repeated token for the same task, and would drop the change.
  ['the answer', '特价房', ['回访', '特价房']],
] as const)('after %s was lost a form named %s leaves the tasks %s', async (loses, name, stored) => {
  const { form, create, backend, tasks } = openForm(loses)
  expect(await create()).toBe(false)
  form.value.name = name
  await create()
  expect(tasks.map(({ taskName }) => taskName)).toEqual(stored)
  expect(backend.toasts.at(-1)).toBe('跟进任务创建成功')
})

it('brings the conditions of a customer type back with it', async () => {
  const { form } = openForm('nothing')
  const conditions = [{ id: 1, field: 'name', operator: 'eq', values: ['林'] }]
  form.value.conditions = conditions
  const seen = []
  // The form starts with type 1, so going to 2 must show no conditions and coming back must show
  // the saved ones.
  for (const type of [2, 1]) {
    form.value.customerType = type
    await nextTick()
    seen.push(form.value.conditions)
  }
  expect(seen).toEqual([[], conditions])
})

it.each([
  ['that is open', false],
  ['that is opened after a reload', true],
])('tells a list %s about the new task although the user has left the form', async (_, isReloaded) => {
  const heard: string[] = []
  const openList = () => mountSetup(() => usePageAnswer('followTaskCreated', () => heard.push('created')))
  if (!isReloaded) openList()
  const { create, backend, unmount } = openForm('nothing', '?eventKey=followTaskCreated:0')
  let answer = () => {}
  // Keeps the create request pending until the test calls answer, so that the form can be
  // unmounted in between.
  backend.answers['POST /follow/follow-task/v2/create'] = () => new Promise(done => (answer = () => done({})))
  const saved = create()
  // The save waits for an estimate first. Until the create handler runs, answer does nothing, and
  // calling it too early would leave the save pending for good.
  await expect.poll(() => backend.paths().at(-1)).toContain('create')
  unmount()
  answer()
  await saved
  if (isReloaded) openList()
  expect(heard).toEqual(['created'])
})
