import { expect, it, onTestFinished, vi } from 'vitest'
import { answerEvent, events } from '@/platform/events'
import { standIn } from '@/platform/phone'
import { mount, typeInto } from '@/qv-base/testing/mount'
import type { CustomFieldGroup } from '@/qvapp-vrz/components/customFromItem/fields'
import { answerWith } from '@/qvapp-vrz/testing/answerWith'
import { saveAuthConfig, type SessionUser } from '@/vorenza/qv-base/utils/storage'
import FollowUp from './index.page.vue'

it('tells the lists of a follow-up that was saved after the user had left', async () => {
  let end = () => {}
  const sent = answerWith({
    '/get-follow-detail': {
      form: [{ data: [{ fieldFormat: 1, fieldName: '备注', fieldValue: '周末再来' }] }],
    },
    '/save-follow': () => new Promise<void>(done => (end = done)),
  })
  const heard = vi.fn()
  const stop = events.on('visitorFollowUpRefresh', heard)
  const { tap, unmount } = mount(FollowUp, {}, '/?from=visitList&pageType=edit&oppId=1&visitId=5')
  await tap('保存')
  await expect.poll(() => sent('/save-follow')).toHaveLength(1)
  unmount()
  end()
  // The lists may be about another customer by now.
  await expect.poll(() => heard.mock.calls).toEqual([[{ oppId: '1' }]])
  stop()
})

it.each([
  ['is only read', 'from=visitList&pageType=detail', '周末再来'],
  ['is of another project', 'pageType=edit', '当前客户不属于该项目下，请重新操作'],
])('asks for no history when the follow-up %s', async (_, query, shown) => {
  const data = [{ fieldFormat: 1, fieldName: '备注', fieldValue: '周末再来' }]
  const sent = answerWith({ '/get-follow-detail': { form: [{ data }] }, '/userDetails': { estateId: '9' } })
  const { root } = mount(FollowUp, {}, `/?${query}&oppId=1`)
  await expect.poll(() => root.innerHTML).toContain(shown)
  expect(sent('/followHistory')).toEqual([])
})

it.each([
  ['another follow type', 'visitId=5', ['微信', '微信']],
  ['a visit and an enquiry again', 'cusStatus=20', ['到访', '微信']],
])('sends what was entered before choosing %s', async (_, query, choices) => {
  const text = { fieldFormat: 1, enableEdit: true }
  const options = [
    { fieldKey: 23, fieldValue: '微信' },
    { fieldKey: 30, fieldValue: '到访' },
  ]
  const sent = answerWith({
    '/get-follow-detail': () => ({
      form: [
        { data: [{ fieldFormat: 32, enableEdit: true, fieldValue: '电话', fieldValues: options }] },
        { data: [{ ...text, fieldName: '备注', fieldValue: '' }] },
      ],
    }),
  })
  const { root, tap } = mount(FollowUp, {}, `/?from=visitList&pageType=edit&oppId=1&${query}`)
  await expect.poll(() => root.querySelector('input')).toBeTruthy()
  await typeInto(root.querySelector('input'), '周末再来')
  for (const choice of choices) await tap(choice)
  await tap('保存')
  await expect.poll(() => sent('/save-follow')).toHaveLength(1)
  const values = sent('/save-follow')[0].data.map((group: CustomFieldGroup) => group.data?.[0].fieldValue)
  expect(values).toEqual(['微信', '周末再来'])
})

it('completes a joint customer’s reception with a follow-up of the main customer', async () => {
  saveAuthConfig({ user: { currentEstateId: '1', tenantId: '1' } as SessionUser })
  const sent = answerWith({
    '/get-follow-detail': { form: [{ data: [{ fieldFormat: 1, fieldValue: '周末再来' }] }] },
    '/joint/group/get': { groupId: '9', master: { oppId: '2', cusId: '3' }, follower: [{ oppId: '1' }] },
    '/userDetails': { estateId: '1', tenantId: '1' },
  })
  const replacePage = vi.fn(async (_url: string) => ({ ok: true }) as any)
  onTestFinished(standIn('pages', { replacePage }))
  const reception = 'visitId=5&pendingComplete=1&recordStatus=1&eventKey=list'
  const { tap } = mount(FollowUp, {}, `/?from=visitList&pageType=edit&oppId=1&${reception}`)
  await tap('去跟进')
  const heard = vi.fn()
  onTestFinished(events.on(answerEvent('list'), heard))
  await mount(FollowUp, {}, replacePage.mock.lastCall![0]).tap('保存')
  await expect.poll(() => sent('/save-follow')).toMatchObject([{ oppId: '2', cusId: '3', from: 'cus' }])
  expect([sent('/visit/complete'), heard.mock.calls.length]).toEqual([[{ visitId: '5' }], 1])
})
