/*
 * Mounts the review form page on stubbed answers and works it as a user would, by typing, tapping
 * and going back. A shared helper opens the page with the given blank fields, and each test adds
 * only the answers it needs. The checks look at the rendered text, the back hooks or the request
 * that was sent.
 */
import { expect, it, onTestFinished, vi } from 'vitest'
import { useBackend } from '@/qv-base/testing/backend'
import { mount, typeInto } from '@/qv-base/testing/mount'
import ReviewFormPage from './index.page.vue'

// The animation needs a canvas.
vi.mock('@/components/page/LottieLoading.vue', () => ({ default: () => null }))

/**
 * Extra table parts go in through more and extra routes through answers, which are spread last and
 * so can also replace the two default routes.
 */
function open(emptyList: object[], more = {}, answers = {}) {
  const cusInfo = { cusId: '201', cusName: '周岚' }
  const backend = useBackend({
    'GET /panke/app/panke/v2/check-table': { data: { emptyList, ...more } },
    'POST /panke/app/panke/tableCusVisitInfo': { data: { cusInfo } },
    ...answers,
  })
  onTestFinished(backend.end)
  return { backend, ...mount(ReviewFormPage, {}, '?eventRecordId=4') }
}
const field = { fieldId: '1', title: '来源', manualModify: 1 }

it('shows a question that depends on a preset choice, of which only the structures are known', async () => {
  // Has neither value nor valueId of its own; the choice 9-2 stands only in valueStructs, and the
  // rule can match only if it is read from there.
  const preset = { fieldId: '9', title: '到访次数', bizValueType: 1 }
  const rule = { fieldId: '9', values: [{ valueId: '9-2' }] }
  const { root } = open(
    [{ ...field, bizValueType: 3 }],
    { presetFieldList: [{ ...preset, valueStructs: [{ valueId: '9-2', value: '复访', isOther: 0 }] }] },
    {
      'GET /panke/app/panke/field/show-rule': {
        data: [{ fieldId: '1', relation: 'any', conditions: [{ name: 'a', rule }] }],
      },
    },
  )
  await expect.poll(() => root.textContent).toContain('来源')
})

it('asks before a change to the text of "其他" is lost that is still being typed', async () => {
  const valueStructs = [{ valueId: '', value: '朋友', isOther: 1 }]
  const { page, root } = open([{ ...field, bizValueType: 1, supportOther: 1, valueStructs }])
  // A back hook that returns true holds the page back, which here stands for the question being
  // asked.
  const isAsked = () => page.hooks.systemBack.some(hook => hook() === true)
  // Waiting for the loaded text also makes sure that the next check sees the filled form and not
  // one still loading.
  await expect.poll(() => root.querySelector('textarea')?.value).toBe('朋友')
  expect(isAsked()).toBe(false)
  await typeInto(root.querySelector('textarea'), '朋友介绍')
  expect(isAsked()).toBe(true)
})

it('takes a tap on the knob, but not beside it, as the answer 0', async () => {
  // The field is required and starts without an answer, although a slider at rest looks like 0.
  const { backend, root, tap } = open([{ ...field, bizValueType: 4, required: 1 }])
  const sent = () => backend.requests.find(({ path }) => path === '/panke/app/panke/table')?.data
  // Each round submits before it touches the slider. The second submit therefore proves that the
  // release at 60, beside the knob, gave no answer; the release at 10 then does.
  for (const offsetX of [60, 10]) {
    await tap('提交')
    expect(sent()).toBeUndefined()
    root
      .querySelector('[type=range]')!
      .dispatchEvent(new PointerEvent('pointerup', { offsetX } as PointerEventInit))
  }
  await tap('提交')
  // The answer 0 has to arrive as the text "0" and must not be taken for a blank.
  await expect.poll(sent).toMatchObject({ fieldDataList: [{ value: '0' }] })
})

it('waits for a customer overview that is still being written', async () => {
  // Replaces the timers before the page is mounted, so that the waiting between requests runs on
  // the test's clock.
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  // The route reads this variable at each request; null stands for an overview that isn't written
  // yet.
  let textFragments: string[] | null = null
  const { root, tap } = open(
    [{ ...field, bizValueType: 3 }],
    {},
    { 'GET /panke/white/desc/get': () => ({ data: { textFragments } }) },
  )
  await tap('客户概览')
  await vi.advanceTimersByTimeAsync(1000)
  textFragments = ['需求：三房改善']
  // The text is now there, and within these two seconds the page has to ask again and show it.
  await vi.advanceTimersByTimeAsync(2000)
  expect(root.textContent).toContain('需求：三房改善')
})
