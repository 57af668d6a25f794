import { expect, it, onTestFinished, vi } from 'vitest'
import { standIn } from '@/platform/phone'
import { type Answers, useBackend } from '@/qv-base/testing/backend'
import { mount, typeInto } from '@/qv-base/testing/mount'
import ReceptionStepTwo from '../guest-reception-sop/components/ReceptionStepTwo.vue'
import ReviewDetail from '../panke/pankeDetail/components/ReviewDetail.vue'

// The animation is replaced by a component that renders nothing.
vi.mock('@/components/page/LottieLoading.vue', () => ({ default: () => null }))

const sop = { customerId: '3', aiVoiceId: '', vorId: '7', sopId: '5', visitId: '9' }
it.each([
  ['review table', ReviewDetail, {}, 'GET /panke/app/panke/v2/complete-table'],
  ['guided review', ReceptionStepTwo, sop, 'POST /panke/app/panke/draftTable'],
])('shows and edits a saved text while the %s still reloads', async (_, host, props, path) => {
  const field = {
    fieldId: '1',
    title: '关注点',
    bizValueType: 3,
    value: '学区',
    isShow: true,
    manualModify: 1,
  }
  const classes = [{ className: '画像', fieldList: [field] }]
  const first = { data: path.startsWith('GET') ? { classList: classes } : classes }
  let reads = 0
  // Only the first read answers; from the second on they stay pending. The new text seen after the
  // save can therefore not come from a reload.
  const answers: Answers = { [path]: () => (reads++ ? new Promise(() => {}) : first) }
  const backend = useBackend(answers)
  onTestFinished(backend.end)
  const { root, tap } = mount(host, props, '?eventRecordId=4')
  const text = () => root.querySelector('textarea')?.value
  const edit = async () => {
    await tap('关注点')
    await tap('编辑')
  }

  await edit()
  await expect.poll(text).toBe('学区')
  await typeInto(root.querySelector('textarea'), '学区，三代同住')
  await tap('保存')
  await expect.poll(() => reads).toBe(2)
  // With no textarea the optional chain gives undefined, so this waits until the input is gone
  // before closing and editing again.
  await expect.poll(text).toBeUndefined()
  await tap('关闭')
  await edit()
  await expect.poll(text).toBe('学区，三代同住')
})

it.each([
  ['review table', ReviewDetail, {}, '?eventRecordId=4'],
  ['review table of the customer centre', ReviewDetail, { isCentre: true }, '?customerId=3'],
  ['guided review', ReceptionStepTwo, sop, ''],
])('keeps the stored choices of a field without structures in the %s', async (_, host, props, query) => {
  const options = ['学区', '地铁', '采光'].map((value, at) => ({ valueId: `${at + 1}`, value }))
  const answer = { value: '学区,采光,安静', valueId: '1,3,OTHER', valueStructs: [] }
  const field = { fieldId: '1', title: '关注点', bizValueType: 2, isShow: true, manualModify: 1 }
  const classList = [{ className: '画像', fieldList: [{ ...field, ...answer, options }] }]
  const backend = useBackend({
    'GET /panke/app/panke/v2/complete-table': { data: { classList } },
    'GET /panke/app/panke/v2/vor/complete-table': { data: { classList } },
    'POST /panke/app/panke/draftTable': { data: { classList } },
    'POST /panke/app/panke/vor/tableCusVisitInfo': { data: { cusInfo: {} } },
  })
  onTestFinished(backend.end)
  const { tap } = mount(host, props, query)
  for (const name of ['关注点', '编辑', '地铁', '保存']) await tap(name)
  const sent = () => backend.requests.find(({ path }) => path.endsWith('table/field'))?.data
  // 地铁 joins in the order of the options, between the two stored ones, and not in the order of
  // tapping. The free text 安静 matches no option, yet it stays at the end, with its id now in lower
  // case.
  await expect.poll(sent).toMatchObject({ value: '学区,地铁,采光,安静', valueId: '1,2,3,other' })
})

it('lets go of a choice whose field was left before its save failed', async () => {
  const fieldOf = (title: string, leaf: string) => ({
    fieldId: title,
    title,
    bizValueType: 8,
    isShow: true,
    manualModify: 1,
    selectors: [{ id: leaf, value: leaf }],
  })
  const fieldList = [fieldOf('区域', '西湖区'), fieldOf('学校', '文三街小学')]
  const saved: object[] = []
  let fail = () => {}
  const backend = useBackend({
    'GET /panke/app/panke/v2/complete-table': { data: { classList: [{ fieldList }] } },
    'POST /panke/app/panke/table/field': ({ data }) => {
      saved.push(data)
      // The save hangs until fail() answers it with code 500, whose message is expected as a
      // toast.
      return new Promise(resolve => (fail = () => resolve({ code: '500', msg: '服务繁忙' })))
    },
  })
  onTestFinished(backend.end)
  onTestFinished(standIn('dialogs', { ask: async () => true }))
  const { page, root, tap } = mount(ReviewDetail, {}, '?eventRecordId=4')
  // A panel that is still animating out remains in the DOM, so its leaving class does not count as
  // open.
  const isOpen = () => root.querySelector('[role=dialog]:not(.panel-leave-active)') !== null

  for (const name of ['区域', '编辑', '西湖区', '确认']) await tap(name)
  await expect.poll(() => saved).toMatchObject([{ fieldId: '区域', value: '西湖区' }])
  // Each poll plays the system back button: some() stops at the first hook that returns true, and
  // polling goes on until no dialog is open.
  await expect.poll(() => (page.hooks.systemBack.some(hook => hook() === true), isOpen())).toBe(false)
  await tap('学校')
  await tap('编辑')
  // The save of 区域 fails only now, when the editor already belongs to 学校.
  fail()
  await expect.poll(() => backend.toasts).toEqual(['服务繁忙'])
  for (const name of ['文三街小学', '确认']) await tap(name)
  // The second save must carry the id and the choice of 学校, with nothing left over from 西湖区.
  await expect.poll(() => saved[1]).toMatchObject({ fieldId: '学校', value: '文三街小学' })
})
