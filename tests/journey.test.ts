/** The journey on the customer page, and the boxes of the earlier page. */
import { afterAll, beforeAll, expect, it } from 'vitest'
import { openPhone, type Phone } from './phone'

/**
 * One phone serves the whole file, so each test begins by visiting its page, directly or through
 * `openJourney`.
 */
let phone: Phone
beforeAll(async () => {
  phone = await openPhone({ as: 'consultant' })
})
afterAll(() => phone.close())

const button = (name: string | RegExp) => phone.top.getByRole('button', { name })
/**
 * Sheets are found by their name, since labels such as "确定" may occur in more than one of them.
 */
const sheet = (name: string) => phone.page.getByRole('dialog', { name })

it('filters the journey and corrects the type of a visit', async () => {
  await phone.visit('/qvapp-customer/detail/index?id=10100006')
  await phone.top.getByText('成交时间').waitFor()
  await button(/^全部/).tap()
  await sheet('筛选沟通类型').getByText('首次接待').tap()
  await sheet('筛选沟通类型').getByText('确定').tap()
  const nodes = phone.top.locator('.track-row b')
  // The summary "综合" stays at the head of the filtered journey, which is why the visit is taken
  // with last() below. The check is repeated until the filtered rows have arrived.
  await expect.poll(() => nodes.allInnerTexts()).toEqual(['综合', '首次接待'])

  await nodes.last().tap()
  await button('修改沟通类型').tap()
  await sheet('沟通类型').getByText('签约办理').tap()
  await sheet('沟通类型').getByText('确认', { exact: true }).tap()
  // The chosen type is added to the first one and does not replace it, so the node shows both,
  // joined by a slash.
  await expect.poll(() => nodes.last().innerText()).toBe('首次接待/签约办理')
  expect(phone.errors).toEqual([])
})

it('never shows a failed risk request as no risk', async () => {
  // Only the first request fails. The panel has to say so instead of showing a count, and tapping
  // it asks again, this time with a real answer.
  await phone.page.route('**/risk/vor/list*', route => route.abort(), { times: 1 })
  await phone.visit('/qvapp-customer/detail/index?id=10100006')
  await button(/^综合/).tap()
  await button(/沟通风险.*加载失败/).tap()
  await button(/沟通风险.*\d+ ?次/).tap()
  await sheet('风险预警').getByText('学区承诺').waitFor()
})

// Walks from the count of risks to the list, to one risk and to its prompt words. It stops once
// the save button is visible, so nothing is changed for other tests.
it('opens the prompt words of a risk to be changed', async () => {
  await phone.visit('/qvapp-customer/detail/index?id=10100006')
  await button(/^综合/).tap()
  await button(/沟通风险.*\d+ ?次/).tap()
  await sheet('风险预警').getByText('学区承诺').tap()
  await phone.page.getByRole('button', { name: '修改', exact: true }).tap()
  await sheet('提示词').getByRole('button', { name: '保存' }).waitFor()
})

it('follows a running reception', async () => {
  await phone.visit('/qvapp-customer/detail/index?id=10100002')
  await phone.top.getByRole('heading', { name: '实时记录' }).waitFor()
  await button(/销讲指数/).tap()
  await sheet('服务分').getByText('销讲指数').waitFor()
})

it('lists the focus points and opens the delete form on the earlier page', async () => {
  await phone.visit('/qvapp-customer/detail/index-old?id=10100001')
  await phone.top.getByRole('tab', { name: '关注点' }).tap()
  // Only entries that contain a point are considered. The test ends at the form and does not send
  // it, so the focus point stays.
  await phone.top.locator('.overview li:has(.point)').first().getByRole('button', { name: /^删除/ }).tap()
  await phone.page.getByText('删除并提交反馈').waitFor()
})

/** Opens a customer whose journey and follow-up are replaced by these responses. */
async function openJourney(responses: Record<string, unknown>) {
  // Drops the responses of the test before. Those for paths not named this time would otherwise
  // still answer.
  await phone.page.unrouteAll()
  for (const [path, data] of Object.entries(responses))
    await phone.page.route(
      url => url.pathname.endsWith(path),
      route => route.fulfill({ json: { code: '0', data } }),
    )
  await phone.visit('/qvapp-customer/detail/index?id=10100006')
}

// In the first case the code 3 on the track decides, although the follow-up info says method 11.
// In the second the track has no code, so method 13 with its 4 messages leads to sourceType 6 and
// sourceFollowType 2.
it.each([
  ['the method code of its track', 3, { method: 11, duration: 60_000 }, 'sourceType=5&sourceFollowType=3'],
  ['a chat when there is no code', null, { method: 13, count: 4 }, 'sourceType=6&sourceFollowType=2'],
])('opens a follow-up as %s', async (_, followOldMethod, followInfo, query) => {
  await openJourney({
    '/detail/tracks': [{ bizType: 'follow', follow: { id: '5', type: 6, followOldMethod } }],
    '/track-user-info': { id: '9', name: '顾问甲' },
    '/follow-info': followInfo,
  })
  await button(/顾问甲/).waitFor()
  await button(/沟通情况.*\d/).tap()
  await expect.poll(() => phone.page.url()).toMatch(new RegExp(`voice-detail/index\\?id=5&.*${query}`))
})

// The visit, its risks and its score are replaced under the path of the clinics' service alone.
// One tag with one match gives the count of 1, and its audio id 7 is that of the visit's
// recording.
it('asks the service of the clinics for the risks and the score of a clinic visit', async () => {
  await openJourney({
    '/detail/tracks': [{ bizType: 'medical_beauty', medicalBeauty: { id: '5', longAudioId: '7' } }],
    '/lunex-ai-voice/app/visit/5': { visit: {}, longAudioId: '7' },
    '/lunex-ai-voice/app/visit/card/data': {
      data: { tags: [{ speechName: '夸大疗效', matches: [{ fileId: { audioId: '7' } }] }] },
    },
    '/lunex-ai-voice/visit-score/card/info': { serviceScore: 81 },
  })
  await button(/沟通质量.*81/).waitFor()
  await button(/沟通风险.*1 ?次/).tap()
  await sheet('风险预警').getByText('夸大疗效').waitFor()
})

it('renders every kind of panel from responses without data', async () => {
  const kinds = ['all', 'visit', 'follow', 'sop', 'sub', 'medical_beauty']
  const payload = { id: '5', type: null, time: null, level2TypeV2: null, audioId: null, longAudioId: null }
  const empty = ['/track-user-info', '/follow-info', '/visit/5', '/sopSummary/5', '/vor/list', '/card/info']
  // A track keeps its data under the name of its kind, except that medical_beauty uses
  // medicalBeauty. Setting both fields on each track covers the six kinds with one line.
  await openJourney({
    '/detail/tracks': kinds.map(bizType => ({ bizType, [bizType]: payload, medicalBeauty: payload })),
    ...Object.fromEntries(empty.map(path => [path, null])),
  })
  await button(/^展开其余/).tap()
  // The texts stand in the order of `kinds`, and the index picks the node to tap, so both lists
  // have to be changed together.
  const texts = ['无评分', '尚未绑定录音', '跟进方式', '暂无盘客总结', '成交时间', '尚未绑定录音']
  for (const [index, text] of texts.entries()) {
    await phone.top.locator('.track-row b').nth(index).tap()
    await phone.top.getByText(text).waitFor()
    // These words would appear if a missing value were turned into text without a check.
    expect(await phone.top.locator('.stage').innerText()).not.toMatch(/null|undefined|NaN|Invalid/)
  }
  expect(phone.errors).toEqual([])
})
