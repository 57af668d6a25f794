/*
 * Mounts the task page against a fake backend whose first save fails, and checks that creating
 * again makes no duplicate. If the lost request was stored after all, one tap must end in success;
 * otherwise a second save is needed. An older task with the same name and cap must not be mistaken
 * for the new one.
 */
import { expect, it, onTestFinished, vi } from 'vitest'
import { h } from 'vue'
import { useBackend } from '@/qv-base/testing/backend'
import { mount, typeInto } from '@/qv-base/testing/mount'
import Tasks from '../super-info/interception-task-management.page.vue'

// The picker becomes one button that confirms a fixed region, so the test needs no area data.
vi.mock('./AreaPickerPopup.vue', () => ({
  default: {
    setup: (_: object, { emit }: { emit(event: 'confirm', area: string): void }) => {
      return () => h('button', { onClick: () => emit('confirm', '浙江-杭州-') }, '杭州')
    },
  },
}))

const path = '/marketing/competitors/intercept/task'
/**
 * Twelve rows put 澜庭11 last, where a look at the start of the list alone would miss it.
 */
const older = Array.from({ length: 12 }, (_, at) => ({
  id: `${at}`,
  propertyName: `澜庭${at}`,
  sendNum: 500,
}))

it.each([
  ['never arrived, beside an older one like it', '澜庭1', false, 2],
  ['never arrived, with an older one like it below the first page', '澜庭11', false, 2],
  ['was stored', '澜庭1', true, 1],
])('creates a task once whose first request %s', async (_, propertyName, isStored, taps) => {
  let rows: object[] = older
  let saves = 0
  const backend = useBackend({
    [`POST ${path}/page`]: ({ data: { page, size } }) => ({
      data: { content: rows.slice((page - 1) * size, page * size), total: rows.length },
    }),
    [`POST ${path}/save`]: () => {
      // The row is stored before the error is returned, as when only the answer gets lost.
      if (isStored) rows = [{ id: 'new', propertyName, sendNum: 500 }, ...older]
      // The count before the increment is 0 on the first save, so only that one fails.
      return saves++ ? {} : new Error('lost')
    },
  })
  onTestFinished(backend.end)
  const { root, tap } = mount(Tasks)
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
  for (let tapped = 1; tapped <= taps; tapped++) {
    await tap('创建任务')
    await vi.waitFor(() => expect(saves).toBe(tapped))
    // The form is locked until the save has ended.
    await vi.waitFor(() => expect(root.querySelector('[inert]')).toBeNull())
  }
  await vi.waitFor(() => expect(backend.toasts.at(-1)).toBe('任务创建成功'))
  expect(saves).toBe(taps)
})
