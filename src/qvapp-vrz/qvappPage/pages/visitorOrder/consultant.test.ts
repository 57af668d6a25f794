import { afterEach, expect, it, onTestFinished, vi } from 'vitest'
import { badge } from '@/platform/badge'
import { events } from '@/platform/events'
import { hidePage, showPage } from '@/platform/pages/stack'
import { standIn } from '@/platform/phone'
import { mount } from '@/qv-base/testing/mount'
import { answerWith, failsWith } from '@/qvapp-vrz/testing/answerWith'
import { saveAuthConfig } from '@/vorenza/qv-base/utils/storage'
import FollowUp from '../visitorFollowUp/index.page.vue'
import ConsultantVisits from './consultant.page.vue'

vi.mock('@/components/page/WindowedRows.vue', () => ({
  default: (props: { rows: object[] }, { slots }: any) => props.rows.map(item => slots.default({ item })),
}))
afterEach(() => void vi.restoreAllMocks())

function useBadge() {
  saveAuthConfig({ user: { currentRoleCode: 'ZYGW' } as any, aiVoiceCard: { sn: 'HB1' } })
  vi.spyOn(badge, 'status').mockResolvedValue({ code: 200, data: 3, msg: '' })
  return vi.spyOn(badge, 'stopRecording').mockResolvedValue({ code: 200, data: null, msg: '' })
}

it('confirms a visitor under the name that the consultant has just corrected', async () => {
  saveAuthConfig({ user: { currentRoleCode: 'ZYGW' } as any })
  const visit = { visitId: '5', status: 1, remarkName: '陈屿' }
  const sent = answerWith({
    '/v1/rule': { hasSureRecep: true },
    '/v3/visit': () => ({ data: [{ ...visit }] }),
  })
  const { root, tap } = mount(ConsultantVisits)
  await expect.poll(() => root.textContent).toContain('陈屿')
  visit.remarkName = '陈予'
  events.emit('clienteleEditJump', { editType: 'edit' })
  await expect.poll(() => root.textContent).toContain('陈予')
  await tap('确认接待')
  await expect.poll(() => sent('/sale/reception')).toMatchObject([{ remarkName: '陈予' }])
})

it('stops the badge when the visit was completed on a form that had been reloaded', async () => {
  const stop = useBadge()
  const sent = answerWith({
    '/get-follow-detail': { form: [{ data: [{ fieldFormat: 1, fieldName: '备注', fieldValue: '再来' }] }] },
    '/visit/complete': { uploadVoice: true },
  })
  const query = 'from=visitList&pageType=edit&oppId=1&visitId=5&pendingComplete=1'
  const form = mount(FollowUp, {}, `/?${query}&eventKey=visitCompleteVoice:0`)
  await form.tap('保存')
  await expect.poll(() => sent('/save-follow')).toHaveLength(1)
  form.unmount()
  mount(ConsultantVisits)
  await expect.poll(() => stop.mock.calls).toHaveLength(1)
})

it.each([
  ['stops when the visit turns out to be completed', false, 1, false],
  ['records on while the visit does', true, 0, false],
  ['stops once the list can be loaded again', false, 1, true],
])(
  'after a form was left that was to complete a visit, the badge %s',
  async (_, isRunning, stops, isOffline) => {
    const stop = useBadge()
    const visit = { visitId: '5', status: 2, recordStatus: 1 }
    const running = vi.fn().mockReturnValueOnce({ data: [visit] })
    const sent = answerWith({ '/v3/visit': running })
    onTestFinished(standIn('pages', { openPage: async () => ({ ok: true }) as any }))
    const { page, tap } = mount(ConsultantVisits)
    await tap('完成接待')
    const answer = { data: isRunning ? [visit] : [] }
    running.mockImplementation(isOffline ? failsWith('-88') : () => answer)
    hidePage(page)
    showPage(page)
    if (isOffline) {
      await expect.poll(() => sent('/v3/visit').length).toBeGreaterThanOrEqual(3)
      await new Promise(done => setTimeout(done))
      running.mockImplementation(() => answer)
      await page.hooks.pullDown[0]()
    }
    // The list twice, and the visits still running.
    await expect.poll(() => sent('/v3/visit').length).toBeGreaterThanOrEqual(3)
    await new Promise(done => setTimeout(done))
    await expect.poll(() => stop.mock.calls).toHaveLength(stops)
  },
)
