/*
 * Opens the popup of one profile field, edits the value by tapping and checks which option ids are
 * submitted. The value may differ between what the page passed in, the list of records and the
 * customer's detail, and each test sets these apart to show which one the edit starts from. The
 * tests wait for the record to appear before they tap, as the popup loads it by itself.
 */
import { expect, it, onTestFinished } from 'vitest'
import { hidePage, showPage } from '@/platform/pages/stack'
import { useBackend } from '@/qv-base/testing/backend'
import { mount } from '@/qv-base/testing/mount'
import CustomerPop from './CustomerPop.vue'

/**
 * The value as the page loaded it: option 1 plus a typed text, which `valueId` marks as `other`.
 */
const field = {
  fieldId: '306',
  tagName: '关注点',
  bizValueType: 2,
  tagValue: '学区,楼间距',
  valueId: '1,other',
  otherValue: '楼间距',
  supportOther: 1,
}

it("adds a choice to those that a colleague has made since the customer's page was loaded", async () => {
  // A colleague has since replaced the value with option 2 and no typed text. In the detail answer
  // the field comes after a group whose tags are null, which the search has to get past.
  const now = { ...field, tagValue: '地铁口', valueId: '2', otherValue: '' }
  const backend = useBackend({
    'GET /customer/tagSnapshot/field-list': { data: [{ fieldId: '306', tagValue: now.tagValue }] },
    'GET /customer/customer/detail/1': { data: { tagClassList: [{ tags: null }, { tags: [now] }] } },
    'POST /customer/field/value/cfg/list-by-field': {
      data: ['学区', '地铁口', '车位'].map((value, at) => ({ id: `${at + 1}`, value, status: 1 })),
    },
  })
  onTestFinished(backend.end)
  const customerParam = { type: 'customerinfo', fieldId: '306', noShow: false, targetName: '', field }
  const { root, tap } = mount(CustomerPop, { visible: true, vorId: '1', customerParam })
  await expect.poll(() => root.textContent).toContain('地铁口')
  await tap('编辑')
  await tap('车位')
  await tap('保存')
  const sent = () => backend.requests.find(({ path }) => path.endsWith('portrait/submit'))?.data
  // The colleague's 2 and the tapped 3. Starting from the page's own value would have kept option
  // 1 and the typed text.
  await expect.poll(sent).toEqual({ vorId: '1', fieldId: '306', valueIds: ['2', '3'] })
})

// In the first row the detail still lacks the saved 物业, yet its id 2 must be sent again. In the
// second row the colleague's 地铁口, id 4, joins in. The ids are expected in the order of the
// options, not of the text.
it.each([
  ['while the server still answers with the old record', '学区', ['1', '2', '3']],
  ['and to what a colleague has chosen since', '学区、地铁口、物业', ['1', '2', '3', '4']],
])('adds a choice to the one that was saved a moment ago, %s', async (_, tagValue, valueIds) => {
  const records = 'GET /customer/tagSnapshot/field-list'
  const detail = 'GET /customer/customer/detail/1'
  // Without ids the choice has to be found by its text.
  const old = { ...field, tagValue: '学区', valueId: '', otherValue: '' }
  const backend = useBackend({
    [records]: { data: [old] },
    [detail]: { data: { tagClassList: [{ tags: [old] }] } },
    'POST /customer/field/value/cfg/list-by-field': {
      data: ['学区', '物业', '车位', '地铁口'].map((value, at) => ({ id: `${at + 1}`, value, status: 1 })),
    },
  })
  onTestFinished(backend.end)
  const customerParam = { type: 'customerinfo', fieldId: '306', noShow: false, targetName: '', field: old }
  const { root, tap } = mount(CustomerPop, { visible: true, vorId: '1', customerParam })
  const newest = () => root.querySelector('ol')?.textContent
  await expect.poll(newest).toContain('学区')
  // Replaced only after the old record is on screen: the records will show the first save, while
  // the detail answers as the row says.
  backend.answers[records] = { data: [{ ...old, tagValue: '学区、物业' }] }
  backend.answers[detail] = { data: { tagClassList: [{ tags: [{ ...old, tagValue }] }] } }
  await tap('编辑')
  await tap('物业')
  await tap('保存')
  await expect.poll(newest).toContain('学区、物业')
  await tap('编辑')
  await tap('车位')
  await tap('保存')
  const sent = () => backend.requests.filter(({ path }) => path.endsWith('portrait/submit'))
  // The second submission, at index 1, is the one that counts here.
  await expect.poll(() => sent().at(1)?.data.valueIds).toEqual(valueIds)
})

// Nothing is tapped between edit and save, so the submitted ids are those the editor opened with.
// The second row passes in option 3 while the records still say otherwise, and 3 must win.
it.each([
  ['as another page has changed it meanwhile', field, { valueIds: ['2', '3'] }],
  [
    'as it was just saved, also when the records lag behind',
    { ...field, tagValue: '车位', valueId: '3', otherValue: '' },
    { valueIds: ['3'] },
  ],
])('edits the value %s', async (_, shown, change) => {
  const records = 'GET /customer/tagSnapshot/field-list'
  const recordOf = (tagValue: string, valueId: string) => ({ data: [{ fieldId: '306', tagValue, valueId }] })
  const backend = useBackend({
    [records]: recordOf('学区,楼间距', '1,other'),
    'POST /customer/field/value/cfg/list-by-field': {
      data: ['学区', '地铁口', '车位'].map((value, at) => ({ id: `${at + 1}`, value, status: 1 })),
    },
  })
  onTestFinished(backend.end)
  const customerParam = { type: 'customerinfo', fieldId: '306', noShow: false, targetName: '', field: shown }
  const { page, root, tap } = mount(CustomerPop, { visible: true, vorId: '1', customerParam })
  await expect.poll(() => root.querySelector('ol')?.textContent).toContain('学区,楼间距')
  // Compares by reference: only the first row passes `field` itself, the second a copy.
  if (shown === field) {
    backend.answers[records] = recordOf('地铁口,车位', '2,3')
    // Hiding and showing the page makes the popup read the records again.
    hidePage(page)
    showPage(page)
    await expect.poll(() => root.textContent).toContain('地铁口,车位')
  }
  await tap('编辑')
  await tap('保存')
  const sent = () => backend.requests.find(({ path }) => path.endsWith('portrait/submit'))?.data
  await expect.poll(sent).toEqual({ vorId: '1', fieldId: '306', ...change })
})
