/*
 * Taps toolbar menus through onBottomLink and records what opens. The page API is replaced by a
 * recorder, and commands that would start something push a word into the same list, so one table
 * can cover addresses and commands alike. Further tests cover missing recordings, a page that is
 * left during a lookup, and a project without the second module.
 */
import { afterEach, beforeEach, expect, it, onTestFinished, vi } from 'vitest'
import { standIn } from '@/platform/phone'
import { makePage, stack } from '@/platform/pages/stack'
import { useBackend } from '@/qv-base/testing/backend'
import { setAllMenu } from '@/qv-base/utils/store'
import { openDetail } from '../testing'
import { onBottomLink, toolbarActions } from './toolbarActions'

vi.mock('@/qv-base/utils/logs')

let backend: ReturnType<typeof useBackend>
let page: ReturnType<typeof openDetail>
let opened: string[]
let putBack: () => void
let mayEdit: boolean

beforeEach(() => {
  opened = []
  mayEdit = true
  // With this entry the project has the second module; the last test empties the list to take it
  // away.
  setAllMenu([{ code: 'APP_VRZ' }])
  putBack = standIn('pages', {
    openPage: async (url: string) => (opened.push(url), { ok: true, page: {} }),
  })
  // The answer behind cusId=5 in the module's addresses.
  backend = useBackend({
    'GET /vazaviv-crm/crm/customer-center/app/v1/single-info': { data: { cusId: '5' } },
  })
  // The actions are added as parts because onBottomLink finds them by id among the placed actions,
  // not in toolbarActions itself.
  page = openDetail('', detail => {
    for (const [id, run] of Object.entries(toolbarActions))
      detail.add('actions', { id, run: menu => run(detail, menu) })
    Object.assign(detail, { vorId: '1', customerId: '2', aiVoiceId: '2', thirdId: '4' })
    detail.offer({
      openApplyEditPopup: async () => mayEdit,
      // False means that the route was not handled, so the tap goes on to the actions.
      handleToolbarRoute: async () => false,
      getVoiceIds: async () => ['72', '71'],
      validatePankeRecordEntry: async () => true,
      goVoiceControl: () => void opened.push('console'),
      startSop: async () => void opened.push('review'),
      handleSuperPortrait: async () => void opened.push('predict'),
    })
  })
})
afterEach(() => {
  page.close()
  backend.end()
  putBack()
})
/**
 * The menu has no url, so the type alone decides what happens.
 */
const tap = (type: string) => onBottomLink(page.detail, { type, title: type, icon: '', bg: '', color: '' })

/**
 * The module's page travels encoded inside the redirect parameter; the rest of the address is left
 * open.
 */
const module = (name: string) =>
  expect.stringContaining(
    `redirect=${encodeURIComponent(`/qvapp-vrz/qvappPage/pages/${name}/index?oppId=4&cusId=5`)}`,
  )
// The last column tells whether the type needs the right to edit. In the first row both recording
// ids are joined in id, and sourceTypeId takes the first, 72.
it.each([
  ['check', '/pages/voice-detail/index?id=72%2C71&sourceTypeId=72&sourceType=1', true],
  ['bind', '/qvapp-aicard/customer-list/index?type=bind&cusId=2', true],
  ['visiting', '/qvapp-aicard/customer-list/index?type=visiting&cusId=2', true],
  ['plate', '/qvapp-beta/third/customerTrimDetails/index?vorId=1&customerId=2', true],
  ['vorenza-follow-up', module('visitorFollowUp'), true],
  ['vorenza-edit', module('clienteleEdit'), true],
  ['reception-pro', 'review', true],
  ['editCustomer', '/qvapp-customer/customer/edit?id=1', true],
  ['customerPainPoint', '/qvapp-customer/detail/customerPainPoint?customerId=2&vorId=1', false],
  ['customer-pain-point', '/qvapp-customer/detail/customerPainPoint?customerId=2&vorId=1', false],
  ['visitorOrder', 'console', false],
  ['qv-cus-start-reception', 'console', false],
  ['qv-cus-predict', 'predict', false],
  ['nobody knows', undefined, false],
])('%s opens %s', async (type, target, needsRight) => {
  await tap(type)
  expect(opened[0]).toEqual(target)
  // The same tap again with the right refused: types that need it open nothing, the others open
  // the same target. A type without an action opens nothing either time.
  mayEdit = false
  opened = []
  await tap(type)
  expect(opened[0]).toEqual(needsRight ? undefined : target)
})

it('says when there is no recording, and opens a record only when it may be opened', async () => {
  page.detail.offer({ getVoiceIds: async () => [], validatePankeRecordEntry: vi.fn(async () => false) })
  await tap('check')
  await tap('plate')
  // Only the missing recording is reported here; the refused record ends silently.
  expect([opened, backend.toasts]).toEqual([[], ['暂无录音数据']])
})

it.each(['vorenza-follow-up', 'check', 'plate'])('%s opens nothing once the page is left', async type => {
  // Another page is put on top while the lookup is still running, so its answer arrives after the
  // customer's page was left. Neither a page nor a message may follow then.
  const leave = () => void stack.push(makePage('/another', undefined, undefined, 0))
  // Empties the stack again so that the pushed page does not reach other tests.
  onTestFinished(() => void (stack.length = 0))
  const cusId = 'GET /vazaviv-crm/crm/customer-center/app/v1/single-info'
  backend.answers[cusId] = () => (leave(), { data: { cusId: '5' } })
  page.detail.offer({
    getVoiceIds: async () => (leave(), ['72']),
    validatePankeRecordEntry: async () => (leave(), true),
  })
  await tap(type)
  expect([opened, backend.toasts]).toEqual([[], []])
})

it('without the second module, its pages open in the sibling app', async () => {
  setAllMenu([])
  const openUrl = vi.fn()
  onTestFinished(standIn('apps', { openUrl }))
  await tap('vorenza-follow-up')
  await tap('vorenza-edit')
  // Both menus hand over to the sibling app with thirdId as oppId, and neither opens a page here
  // or shows a message.
  expect([opened, backend.toasts, openUrl.mock.calls.flat()]).toEqual([
    [],
    [],
    ['vorane://?pathType=follow&oppId=4', 'vorane://?pathType=detail&oppId=4'],
  ])
})
