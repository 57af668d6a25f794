/*
 * Mounts the collection page on a faked backend and drives it by the texts that a user taps. The
 * outcome is read from the last POST, the toasts, the page's text or its hooks for going back.
 * Loading and submitting are asynchronous, so the expectations poll.
 */
import { expect, it, onTestFinished, vi } from 'vitest'
import { standIn } from '@/platform/phone'
import { useBackend } from '@/qv-base/testing/backend'
import { mount } from '@/qv-base/testing/mount'
import CollectionPage from './index.page.vue'

it('has nothing to lose while a submitted table reloads', async () => {
  const visitType = { fieldId: '1', bizId: 'visit_type', bizSource: 1, bizValueType: 1, title: '来访类型' }
  let status = 1
  // Only the first read is answered. The reload after the submit stays open, so the page is
  // checked while it still waits.
  let reads = 0
  const backend = useBackend({
    'GET /panke/app/panke/table': () =>
      reads++ < 1 ? { data: { status, fieldDataList: [visitType] } } : new Promise(() => {}),
    'POST /panke/app/panke/table': () => {
      status = 2
      return {}
    },
  })
  onTestFinished(backend.end)
  const ask = vi.fn(async () => false)
  onTestFinished(standIn('dialogs', { ask }))
  const { page, tap } = mount(CollectionPage, {}, '?messageId=4')
  // A hook that returns true has taken over the step back, which is how the page holds on to
  // unsent input.
  const isAsked = () => page.hooks.systemBack.some(hook => hook() === true)

  for (const name of ['特殊来访', '活动客']) await tap(name)
  expect(isAsked()).toBe(true)
  await tap('提交')
  // The second read shows that the reload has begun; from then on nothing counts as unsent.
  await expect.poll(() => reads).toBe(2)
  await expect.poll(isAsked).toBe(false)
})

it.each([
  ['beside its options', []],
  ['for the "其他" among its options', [{ name: '其他', value: 'other' }]],
])('keeps what a field holds %s until the user takes it back', async (_, otherChoice) => {
  // The ids become 306-0 for 学区 and 306-1 for 地铁口. The second case adds a real option with the id
  // 'other'.
  const options = [...['学区', '地铁口'].map((name, at) => ({ name, value: `306-${at}` })), ...otherChoice]
  const focus = { fieldId: '306', bizSource: 2, bizValueType: 2, title: '关注点', canUpdate: 1, options }
  const answer = {
    status: 1,
    fieldDataList: [{ ...focus, value: '学区,靠近父母、安静', valueId: '306-0,other' }],
  }
  const backend = useBackend({ 'GET /panke/app/panke/table': { data: answer } })
  onTestFinished(backend.end)
  const { tap } = mount(CollectionPage, {}, '?messageId=4')
  const sent = () => backend.requests.findLast(({ method }) => method === 'POST')?.data.fieldDataList[0]
  await tap('学区,靠近父母、安静')
  for (const name of ['地铁口', '确定', '提交']) await tap(name)
  // The new choice goes in before the free text, and the ids follow the same order. The text stays
  // in one piece, because 、 does not separate values.
  await expect.poll(sent).toMatchObject({ value: '学区,地铁口,靠近父母、安静', valueId: '306-0,306-1,other' })
})

it('brings the words of "其他" back after another choice', async () => {
  const options = ['暂无', '其他'].map(name => ({ name, value: name === '其他' ? 'other' : '308-4' }))
  const rival = { fieldId: '308', bizSource: 2, bizValueType: 1, title: '对比竞品', options }
  const stored = { value: '老房', valueId: 'other' }
  const backend = useBackend({
    'GET /panke/app/panke/table': { data: { status: 1, fieldDataList: [{ ...rival, ...stored }] } },
  })
  onTestFinished(backend.end)
  const { tap } = mount(CollectionPage, {}, '?messageId=4')
  const sent = () => backend.requests.findLast(({ method }) => method === 'POST')?.data.fieldDataList[0]
  // The first round replaces 老房 by 暂无. The second opens the field under its new value and picks 老房
  // again, which must still carry the id 'other'.
  for (const name of ['老房', '暂无', '确定', '暂无', '老房', '确定', '提交']) await tap(name)
  await expect.poll(sent).toMatchObject(stored)
})

/**
 * Makes a required field without a value; more can add properties or override these, even the
 * type.
 */
const required = (fieldId: string, bizSource: number, more: object) => ({
  fieldId,
  bizSource,
  bizValueType: 3,
  required: 1,
  ...more,
})
it.each([
  ['a custom field', '学校', []],
  [
    'the reason of a special visit, whatever its type',
    '原因',
    [
      required('3', 1, { bizId: 'visit_type', value: '特殊来访' }),
      required('4', 1, { bizId: 'special_reason', bizValueType: 1, title: '原因' }),
    ],
  ],
])('asks for %s, but for nothing that it only shows', async (_, title, more) => {
  // 顾问 is required and empty too, but it comes from source 1 and has no input, so it must not be
  // asked for. In the second case 特殊来访 keeps the custom field 学校 out of the submit, which leaves
  // 原因 as the missing one, although it has type 1 and no options.
  const fieldDataList = [
    required('1', 1, { bizId: 'consultant', title: '顾问' }),
    required('2', 3, { title: '学校' }),
    ...more,
  ]
  const backend = useBackend({ 'GET /panke/app/panke/table': { data: { status: 1, fieldDataList } } })
  onTestFinished(backend.end)
  const { tap } = mount(CollectionPage, {}, '?messageId=4')
  await tap('提交')
  await expect.poll(() => backend.toasts).toEqual([`请填写${title}`])
})

it('keeps the description when no new one comes', async () => {
  const description = { fieldId: '5', bizSource: 4, bizValueType: 3, title: '客户白描', value: '看重学区' }
  // The null is an answer without a text: the user gets a toast and the stored description stays.
  const backend = useBackend({
    'GET /panke/app/panke/table': { data: { status: 1, fieldDataList: [description] } },
    'POST /panke/app/panke/describe': { data: null },
  })
  onTestFinished(backend.end)
  const { root, tap } = mount(CollectionPage, {}, '?messageId=4')
  await tap('重新生成')
  await expect.poll(() => backend.toasts).toEqual(['未能生成，请重试'])
  expect(root.textContent).toContain('看重学区')
})
