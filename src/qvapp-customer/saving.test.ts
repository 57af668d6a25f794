/*
 * These tests mount customer pages and popups against a fake backend and check what a save does to
 * the page and to the data. The first leaves the save request open, expects every usable control
 * to be out of reach, then refuses the request and expects controls again. The others check that a
 * condition with several texts keeps them apart, and that a save whose response got lost is
 * repeated as an update. The shared `records` answer the reads, and each test adds the answer to
 * its own save.
 */
import { h, ref } from 'vue'
import { expect, it, onTestFinished, vi } from 'vitest'
import Sheet from '@/components/popup/Sheet.vue'
import { standIn } from '@/platform/phone'
import { setRoleInfoSync } from '@/qv-base/utils/store'
import { useBackend } from '@/qv-base/testing/backend'
import { mount, typeInto } from '@/qv-base/testing/mount'
import EditPage from './customer/edit.page.vue'
import InviteCollaborator from './detail/components/InviteCollaborator.vue'
import GroupPage from './edit/index.page.vue'
import ScoreCalibration from './score/ScoreCalibration.vue'

const age = { filedCode: 'age', filedName: '年龄', fieldFormat: 6, fieldStatus: 1 }
const rule = { conditions: [{ filedCode: 'age', fieldFormat: 6, values: ['20', '30'] }] }
/**
 * Each test spreads these first, so a later entry with the same key replaces the shared answer.
 */
const records = {
  'GET /customer/customer/detail/info/phone': { data: { cusPhone: '13812346620' } },
  'GET /customer/customer/detail/1': { data: { cusName: '林先生' } },
  'GET /customer/field/cfg/scene': { data: [] },
  'GET /customer/customer-group/conditions': { data: { conditions: [age] } },
  'GET /customer/customer-group/detail': { data: { id: '5', groupName: '青年', rule } },
}
/**
 * Shared by all rows of the table, so each run sets it back to false before mounting. The popups
 * thus go from closed to open, as they do on a page.
 */
const isOpen = ref(false)
/**
 * A render function that reads `isOpen`, so flipping the ref renders the popup again with the new
 * `visible`.
 */
const invitation = () =>
  h(InviteCollaborator, {
    visible: isOpen.value,
    getCollaborateId: async () => '7',
    currList: [{ id: '2', name: '乔安' }],
  })
const score = () => h(Sheet, { visible: isOpen.value }, () => h(ScoreCalibration, { score: 80 }))

it.each([
  ['a customer', EditPage, '?vorId=1', '保存', 'POST /customer/customer/phone/update/v2'],
  ['a group', GroupPage, '?id=5', '保存', 'POST /customer/customer-group/save'],
  ['the rights of an invitation', invitation, '', '提交', 'POST /customer/customer-collaborate/members'],
  ['a score', score, '', '重置', 'POST /ai-voice/visit-score/card/reset'],
])(
  'takes no change to %s while it is saved, and takes it again after a refusal',
  async (_, view, query, text, path) => {
    setRoleInfoSync({ estateRole: { roleCode: 'projectAdmin', roleName: '项目管理员' } })
    // Does nothing until the backend has received the save; the handler below then puts the real
    // refusal here.
    let refuse = () => {}
    const backend = useBackend({
      ...records,
      // The promise stays pending until `refuse` runs, which holds the page in its saving state
      // for as long as the assertions need.
      [path]: () => new Promise(done => (refuse = () => done({ code: '500' }))),
    })
    onTestFinished(backend.end)
    isOpen.value = false
    const { root, tap } = mount(view, {}, query)
    isOpen.value = true
    // Looks at the DOM afresh on each call. A control counts as blocked when it or an ancestor is
    // `inert`; the back button (返回) is exempt and may stay usable during a save.
    const controls = () =>
      [...root.querySelectorAll('button, input, textarea')].filter(
        one => !one.closest('[inert]') && one.getAttribute('aria-label') !== '返回',
      )
    await tap(text)
    // The next assertion does not wait, so the request has to be under way before it runs.
    await vi.waitFor(() => expect(backend.paths()).toContain(path))
    expect(controls()).toEqual([])
    refuse()
    await vi.waitFor(() => expect(controls()).not.toEqual([]))
  },
)

it('saves several texts of a group as they were, also after a look into their field', async () => {
  const phone = { filedCode: 'phone', filedName: '手机号', fieldFormat: 4, fieldStatus: 1 }
  // One condition holds two texts. The field shows them as the single text '138|139', and the save
  // must send two values again.
  const stored = { conditions: [{ filedCode: 'phone', fieldFormat: 4, values: ['138', '139'] }] }
  const backend = useBackend({
    ...records,
    'GET /customer/customer-group/conditions': { data: { conditions: [phone] } },
    'GET /customer/customer-group/detail': { data: { id: '5', groupName: '青年', rule: stored } },
    'POST /customer/customer-group/save': {},
  })
  onTestFinished(backend.end)
  const { root, tap } = mount(GroupPage, {}, '?id=5')
  const field = () => root.querySelector<HTMLInputElement>('[aria-label=手机号]')
  await vi.waitFor(() => expect(field()?.value).toBe('138|139'))
  // A blur without any typing stands for the look into the field. It must not turn the two values
  // into the one text '138|139'.
  field()!.dispatchEvent(new Event('blur'))
  await tap('保存')
  // While there is no POST yet, `find` gives undefined and reading `data` throws, so `waitFor`
  // tries again until the save has arrived.
  const saved = await vi.waitFor(() => backend.requests.find(({ method }) => method === 'POST')!.data)
  expect(saved.rule.conditions[0].values).toEqual(['138', '139'])
})

it('makes a new group once when the response to the first save gets lost', async () => {
  // The state of the pretended server. The list handler copies it on each call, so a later push
  // does not change answers that were already given.
  const groups = [{ id: '5', groupName: '青年' }]
  const path = 'POST /customer/customer-group/save'
  const listPath = 'GET /customer/customer-group/list'
  const listGroups = vi.fn(() => ({ data: { allGroups: [...groups] } }))
  const backend = useBackend({
    ...records,
    [listPath]: listGroups,
    [path]: ({ data }) => {
      // A save with an id changes an existing group and adds nothing. One without an id stores
      // group 6 but reports a failure, as if the response got lost on its way.
      if (data.id) return {}
      groups.push({ id: '6', groupName: data.groupName })
      // The list fails from here on too, so the page cannot look up the id of the new group
      // straight after the failed save.
      backend.answers[listPath] = new Error('offline')
      return new Error('offline')
    },
  })
  const goBack = vi.fn(async () => ({ ok: true }))
  const putBack = standIn('pages', { goBack })
  onTestFinished(() => (putBack(), backend.end()))
  const { root, tap } = mount(GroupPage)
  await vi.waitFor(() => {
    // The new group is found only if the page knows the earlier ones.
    expect(listGroups).toHaveReturned()
    // The three inputs are the group's name and the two ends of the age condition, in the order in
    // which they are filled below.
    expect(root.querySelectorAll('input')).toHaveLength(3)
  })
  for (const [at, text] of ['学区', '20', '30'].entries())
    await typeInto(root.querySelectorAll('input')[at], text)
  await tap('保存')
  await vi.waitFor(() => expect(backend.toasts).toHaveLength(1))
  await typeInto(root.querySelectorAll('input')[0], '学区房')
  await typeInto(root.querySelectorAll('input')[2], '40')
  // The second tap needs a page that takes input again after the failed save.
  await vi.waitFor(() => expect(root.querySelector('[inert]')).toBeNull())
  // The list answers again and now contains group 6, which is how the page can learn that the
  // first save did succeed.
  backend.answers[listPath] = listGroups
  await tap('保存')
  await vi.waitFor(() => expect(goBack).toHaveBeenCalled())
  const saves = backend.requests.filter(({ method, path: to }) => `${method} ${to}` === path)
  // The second save carries id '6' although the name was changed from 学区 to 学区房 in between, so the
  // group has to be recognised without relying on the name now in the field.
  expect(saves.map(({ data }) => [data.id, data.groupName, data.rule.conditions[0].values])).toEqual([
    [undefined, '学区', ['20', '30']],
    ['6', '学区房', ['20', '40']],
  ])
})
