import { expect, it, onTestFinished, vi } from 'vitest'
import { h } from 'vue'
import { useBackend } from '@/qv-base/testing/backend'
import { mount, typeInto } from '@/qv-base/testing/mount'
import Tasks from '../super-info/interception-task-management.page.vue'

vi.mock('./AreaPickerPopup.vue', () => ({
  default: {
    setup: (_: object, { emit }: { emit(event: 'confirm', area: string): void }) => {
      return () => h('button', { onClick: () => emit('confirm', '浙江-杭州-') }, '杭州')
    },
  },
}))

const path = '/marketing/competitors/intercept/task'
const lost = new Error('lost')
const older = Array.from({ length: 12 }, (_, at) => ({
  id: `${at}`,
  propertyName: `澜庭${at}`,
  sendNum: 500,
}))

it.each([
  ['an older one like it lies below the first page', older, '澜庭11', false, 2],
  ['the list was unknown and holds an older one like it', lost, '澜庭1', false, 2],
  ['it is new in the list', older, '澜庭11', true, 1],
  ['the list cannot be asked either', older, '澜庭11', lost, 1],
])('after a lost answer, when %s', async (_, before, propertyName, outcome, times) => {
  let rows: object[] = older
  let isDown = before === lost
  const backend = useBackend({
    [`POST ${path}/page`]: ({ data: { page, size } }) =>
      isDown ? lost : { data: { content: rows.slice((page - 1) * size, page * size), total: rows.length } },
    [`POST ${path}/save`]: lost,
  })
  onTestFinished(backend.end)
  const { root, tap } = mount(Tasks)
  const saves = () => backend.paths().filter(one => one === `POST ${path}/save`).length
  await vi.waitFor(() => expect(backend.requests).toHaveLength(1))
  await tap('新建拦截任务')
  await tap('杭州')
  const [name, cap] = await vi.waitFor(() => {
    const fields = root.querySelectorAll<HTMLInputElement>('input')
    expect(fields).toHaveLength(2)
    return fields
  })
  await typeInto(name, propertyName)
  await typeInto(cap, '500')
  await tap('创建任务')
  await vi.waitFor(() => expect(saves()).toBe(1))
  isDown = outcome === lost
  if (outcome === true) rows = [{ id: 'new', propertyName, sendNum: 500 }, ...older]
  const asked = backend.requests.length
  await tap('创建任务')
  await vi.waitFor(() => expect(backend.requests.length).toBeGreaterThan(asked))
  // The form is locked until the save has ended.
  await vi.waitFor(() => expect(root.querySelector('[inert]')).toBeNull())
  expect(saves()).toBe(times)
})
