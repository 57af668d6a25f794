/** A visit's page with its hits and recordings, the team totals and a special-visit approval. */
import dayjs from 'dayjs'
import { afterEach, expect, it } from 'vitest'
import { openPhone, type Phone } from './phone'

let phone: Phone
afterEach(async () => {
  expect(phone.errors).toEqual([])
  await phone.close()
})

const button = (name: string | RegExp) => phone.top.getByRole('button', { name, exact: true })
const dialog = (name: string) => phone.top.getByRole('dialog', { name, exact: true })
const card = (name: string) => phone.top.getByRole('region', { name, exact: true })
const sent = (path: string) => phone.page.waitForRequest(`**${path}*`).then(request => request.postDataJSON())
const answer = (path: string, json: object) =>
  phone.page.route(`**${path}*`, route => route.fulfill({ json }), { times: 1 })
const refuse = (path: string) => answer(path, { code: '500', msg: '服务繁忙' })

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
  const body = sent('/audio/nlp-mark')
  await button('提交反馈').click()
  expect(await body).toMatchObject({ feedback: -1, illustrate: '说的是别的事' })
  await button('完成').click()
  await expect.poll(() => button('识别有误').getAttribute('aria-pressed')).toBe('true')
})

it('sends a risk check in place of a judgement on the risk card', async () => {
  phone = await openPhone({ as: 'consultant' })
  const tags = [{ speechName: '私自让价', matches: [{ fileId: { id: 'f' }, speechId: '450016' }] }]
  await phone.page.route(/card\/data.*cardId=2/, route =>
    route.fulfill({ json: { code: '0', data: { data: { tags } } } }),
  )
  const hitItemList = ['h1', 'h2'].map(hitId => ({ hitId, beginTime: 0, endTime: 900, text: '<b>优惠</b>' }))
  await answer('/nlp/speech:hitList', { code: '0', data: [{ fileId: { id: 'f' }, hitItemList }] })
  await phone.visit('/qvapp-aicard/visitorDetail/customer?id=601000011&hitId=h2')
  await button('私自让价').click()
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
  expect(await card('录音').count()).toBe(0)
})

it('analyses again with the models that are still available', async () => {
  await openVisit()
  await answer('/visit/analyze', { code: '0' })
  await button(/^分析模型/).click()
  await button('重新分析').click()
  const body = sent('/visit/analyze')
  await dialog('选择模型并重新分析').locator('.action-button').last().click()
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
  await expect.poll(() => recordings.count()).toBe(2)

  await button('添加').click()
  await phone.top.getByRole('checkbox').nth(1).click()
  await refuse('/visit/unbind-audios')
  await button('保存').click()
  await phone.page.getByText('服务繁忙').waitFor()
  await button('保存').click()
  await expect.poll(() => recordings.count()).toBe(1)
})

it('shows the visit without its unbound recording when the bind half of a save fails', async () => {
  await openVisit()
  const recordings = card('录音').locator('.audio-row')
  await recordings.first().waitFor()
  await button('添加').click()
  await phone.top.getByRole('checkbox', { checked: false }).last().click()
  await phone.top.getByRole('checkbox').first().click()
  await answer('/audio/visit-groups', { code: '0', data: [] })
  await answer('/visit/unbind-audios', { code: '0' })
  await refuse('/visit/bind-audios')
  await button('保存').click()
  await dialog('选择模型并重新分析').waitFor()
  await answer('/app/visit/601000011', { code: '0', data: { visit: { id: '601000011' }, audios: [] } })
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
  const figure = button(/^复访 [1-9]/).first()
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
  await button('确认并更新').click()
  await phone.top.getByText('审批已通过').waitFor()
})
