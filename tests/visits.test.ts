/** A visit's page with its hits and recordings, the team totals and a special-visit approval. */
import dayjs from 'dayjs'
import { afterEach, expect, it } from 'vitest'
import { readRecord } from './edits/forms'
import { openPhone, type Phone } from './phone'

let phone: Phone
// Each test opens its own phone, and an error collected there fails it even when its own
// expectations held.
afterEach(async () => {
  expect(phone.errors).toEqual([])
  await phone.close()
})

const button = (name: string | RegExp) => phone.top.getByRole('button', { name, exact: true })
const dialog = (name: string) => phone.top.getByRole('dialog', { name, exact: true })
const card = (name: string) => phone.top.getByRole('region', { name, exact: true })
/**
 * Call it before the click and await it after. A request that went out earlier is not seen.
 */
const sent = (path: string) => phone.page.waitForRequest(`**${path}*`).then(request => request.postDataJSON())
/**
 * `times: 1` lets the faked answer serve one request only; the next one goes to the server. A test
 * can thus press the same button again after `refuse` and succeed.
 */
const answer = (path: string, json: object) =>
  phone.page.route(`**${path}*`, route => route.fulfill({ json }), { times: 1 })
const refuse = (path: string) => answer(path, { code: '500', msg: '服务繁忙' })

/**
 * Passing undefined for `as` selects the consultant, which lets a test change the id alone.
 */
async function openVisit(as: Parameters<typeof openPhone>[0] = { as: 'consultant' }, id = '601000011') {
  phone = await openPhone(as)
  await phone.visit(`/qvapp-aicard/visitorDetail/customer?id=${id}`)
}

it('keeps the description of a wrong hit until it is saved', async () => {
  await openVisit()
  await card('需求挖掘').getByRole('button').first().click()
  await phone.top.locator('mark').first().waitFor()
  await button('识别有误').click()
  expect(await button('提交反馈').isDisabled()).toBe(true)
  await phone.top.getByLabel('请描述本次遇到的问题').fill('说的是别的事')
  await refuse('/audio/nlp-mark')
  await button('提交反馈').click()
  await phone.page.getByText('服务繁忙').waitFor()
  // The wait begins after the refused request, so it catches the second one. The description is
  // not typed again, so finding it in the body shows that the form kept it.
  const body = sent('/audio/nlp-mark')
  await button('提交反馈').click()
  expect(await body).toMatchObject({ feedback: -1, illustrate: '说的是别的事' })
  await button('完成').click()
  await expect.poll(() => button('识别有误').getAttribute('aria-pressed')).toBe('true')
})

it('names each passage of a row with several labels after its own one', async () => {
  await openVisit(undefined, '601000012')
  await card('客户画像').getByRole('button', { name: '价格敏感、老人同住' }).click()
  // The dialog is looked up by its label, so a passage shown under the wrong label is not found at
  // all.
  const marked = (label: string) => dialog(label).locator('mark').first().innerText()
  expect(await marked('价格敏感')).toMatch(/价|贵|便宜/)
  // The row has one button for two labels; the next passage belongs to the second, and the
  // dialog's name has to change with it.
  await button('下一段').click()
  expect(await marked('老人同住')).toMatch(/老人|妈妈/)
})

it('sends a risk check in place of a judgement on the risk card', async () => {
  phone = await openPhone({ as: 'consultant' })
  const tags = [{ speechName: '私自让价', matches: [{ fileId: { id: 'f' }, speechId: '450016' }] }]
  await phone.page.route(/card\/data.*cardId=2/, route =>
    route.fulfill({ json: { code: '0', data: { data: { tags } } } }),
  )
  // The two hits differ in nothing but their id, and the address asks for h2. The id sent below
  // shows that h2 was judged, not the first of the list.
  const hitItemList = ['h1', 'h2'].map(hitId => ({ hitId, beginTime: 0, endTime: 900, text: '<b>优惠</b>' }))
  await answer('/nlp/speech:hitList', { code: '0', data: [{ fileId: { id: 'f' }, hitItemList }] })
  await phone.visit('/qvapp-aicard/visitorDetail/customer?id=601000011&hitId=h2')
  await button('私自让价').click()
  // The tags are part of the text looked for: a hit's text has to appear literally and not as
  // markup.
  await phone.top.getByText('<b>优惠</b>').waitFor()
  const body = sent('/audio/nlp-check')
  await button('并无风险').click()
  expect(await body).toEqual({ id: 'h2', checkStatus: -1 })
})

it('denies a visit from a chat card to somebody without authority over its salespeople', async () => {
  phone = await openPhone({ as: 'manager' })
  await phone.page.route('**/user/authorized/list*', route =>
    route.fulfill({ json: { code: '0', data: null } }),
  )
  await phone.visit('/qvapp-aicard/visitorDetail/customer?id=601000011&hasImChat=im')
  await phone.top.getByText('您不是该客户的顾问，无权查看客户数据').waitFor()
  // The refusal is waited for first, because a count of zero would also hold on a page that is
  // still loading.
  expect(await card('录音').count()).toBe(0)
})

it('analyses again with the models that are still available', async () => {
  await openVisit()
  // The request is answered here, so the server never analyses the visit.
  await answer('/visit/analyze', { code: '0' })
  await button(/^分析模型/).click()
  await button('重新分析').click()
  const body = sent('/visit/analyze')
  await dialog('选择模型并重新分析').locator('.action-button').last().click()
  // `toEqual` lets no other model id or field through.
  expect(await body).toEqual({
    ids: ['601000011'],
    modelIds: ['430003'],
    analyzeType: 1,
    clearCategoryResult: true,
  })
  await phone.page.getByText('提交成功').waitFor()
})

it('binds a shared recording, and stays on the page when unbinding it fails', async () => {
  await openVisit({ as: 'consultant' }, '601000012')
  const recordings = card('录音').locator('.audio-row')
  await button('添加').click()
  await button('保存').click()
  await phone.page.getByText('请选择录音').waitFor()
  await phone.top.getByRole('checkbox', { name: /\+1/, checked: false }).first().click()
  await button('保存').click()
  await dialog('绑定录音')
    .getByText(/\d\d:\d\d-\d\d:\d\d录音已绑定以下来访单/)
    .first()
    .waitFor()
  await dialog('绑定录音').getByRole('button', { name: '确认' }).click()
  await dialog('选择模型并重新分析').locator('.action-button').last().click()
  // The recording bound above makes two; unticking one of them below brings the list back to one.
  await expect.poll(() => recordings.count()).toBe(2)

  await button('添加').click()
  await phone.top.getByRole('checkbox').nth(1).click()
  await refuse('/visit/unbind-audios')
  await button('保存').click()
  await phone.page.getByText('服务繁忙').waitFor()
  // This second save works only if the failed unbinding left the page and its ticks as they were.
  await button('保存').click()
  await expect.poll(() => recordings.count()).toBe(1)
})

it('shows the visit without its unbound recording when the bind half of a save fails', async () => {
  await openVisit()
  const recordings = card('录音').locator('.audio-row')
  await recordings.first().waitFor()
  await button('添加').click()
  // One box is ticked and another unticked, so a single save has to bind and to unbind.
  await phone.top.getByRole('checkbox', { checked: false }).last().click()
  await phone.top.getByRole('checkbox').first().click()
  // With no other visits reported, the save goes on to the choice of models without the
  // confirmation seen in the test before.
  await answer('/audio/visit-groups', { code: '0', data: [] })
  await answer('/visit/unbind-audios', { code: '0' })
  await refuse('/visit/bind-audios')
  await button('保存').click()
  await dialog('选择模型并重新分析').waitFor()
  const json = { code: '0', data: { visit: { id: '601000011' }, audios: [] } }
  // The unbinding was only faked, so the server still has the recording. From here on the visit is
  // reported without it, as it would be after a real one.
  await phone.page.route('**/app/visit/601000011*', route => route.fulfill({ json }))
  await dialog('选择模型并重新分析').locator('.action-button').last().click()
  await phone.page.getByText('服务繁忙').waitFor()
  await dialog('选择模型并重新分析').getByRole('button', { name: '关闭' }).click()
  await button('返回').click()
  await phone.page.locator('.phone-question').getByText('离开', { exact: true }).click()
  await card('录音').getByText('暂无录音数据').waitFor()
})

it('lists as many visits as a salesperson’s sub-figure says', async () => {
  phone = await openPhone({ as: 'manager' })
  // Other tests add visits of today.
  const endTime = dayjs().subtract(1, 'day').format('YYYY-MM-DD')
  await phone.visit(`/qvapp-aicard/visitGross/index?type=1&endTime=${endTime}`)
  // `[1-9]` passes over figures of zero, so there is something to list.
  const figure = button(/^复访 [1-9]/).first()
  // Read before the click, which leads away from the figure.
  const count = await figure.locator('b').innerText()
  await figure.click()
  await phone.top.getByText(`共 ${count} 条`).waitFor()
})

it('keeps an approval open after a failed decision', async () => {
  phone = await openPhone({ as: 'manager' })
  await phone.visit('/qvapp-aicard/visit-approval/index?approvalId=470001')
  await refuse('/approval/no')
  await button('驳回').click()
  await phone.page.getByText('服务繁忙').waitFor()
  // The same approval can still be decided, this time the other way and by the server itself.
  await button('确认并更新').click()
  await phone.top.getByText('审批已通过').waitFor()
})

it('shows what has changed meanwhile on the way back from a visit, at the same place of the list', async () => {
  // No other test adds to this consultant's visits.
  phone = await openPhone({ as: '13800000006' })
  const { page, top } = phone
  await phone.visit('/qvapp-aicard/aiCard/cardList')
  const rows = top.locator('.rows > *')
  // Ten rows are needed to scroll to the tenth, which makes the list load more. The row chosen
  // below lies beyond the twelfth, hence the second wait.
  await expect.poll(() => rows.count()).toBeGreaterThan(9)
  await rows.nth(9).scrollIntoViewIfNeeded()
  await expect.poll(() => rows.count()).toBeGreaterThan(15)
  const texts = await rows.allInnerTexts()
  const row = rows.nth(texts.findIndex((text, at) => at > 11 && !text.includes('特殊')))
  await row.scrollIntoViewIfNeeded()
  // Measured after scrolling, just before the row is tapped, so the return can be compared with
  // the same place on the screen.
  const place = (await row.boundingBox())!.y
  await row.locator('.name').tap()
  await card('录音').waitFor()

  // The route and its query stand behind the hash, where `URL.searchParams` would not find them,
  // so the text is split at the question mark.
  const visitId = new URLSearchParams(page.url().split('?')[1]).get('id')
  const mark = (visitSpecial: boolean) =>
    readRecord(phone, ['/ai-voice/visit/special', { visitId, visitSpecial, visitType: '1' }])
  // The mark is set while the visit's page covers the list, so the list must fetch the row again
  // to show it.
  await mark(true)
  try {
    await button('返回').tap()
    await row.getByText('特殊').waitFor()
    // A precision of -1 allows a difference of less than 5 pixels: from 300, 304 passes and 306
    // fails.
    expect((await row.boundingBox())!.y).toBeCloseTo(place, -1)
  } finally {
    // Runs after a failure too, so that a later run finds the row without the mark again.
    await mark(false)
  }
})
