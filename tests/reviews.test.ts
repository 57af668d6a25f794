/** The review form, a review's detail, the collection table and the guided review. */
import { afterEach, expect, it } from 'vitest'
import { appUrl, openPhone, type Phone } from './phone'

let phone: Phone
// The phone is closed before the errors are judged, so it is closed even when that check fails.
afterEach(async () => {
  const { errors } = phone
  await phone.close()
  expect(errors).toEqual([])
})

const button = (name: string | RegExp) => phone.top.getByRole('button', { name, exact: true })
const text = (words: string) => phone.page.getByText(words).first().waitFor()
/**
 * Starts listening when called, so it has to come before the tap that sends the request; the tests
 * await its result afterwards.
 */
const sent = (path: string) =>
  phone.page
    .waitForRequest(request => request.method() === 'POST' && request.url().includes(path))
    .then(request => request.postDataJSON())
/**
 * Stands in for the server a limited number of times, once by default. Later requests to the same
 * path reach the server again unless the test adds another answer.
 */
const answer = (path: string, json: object, times = 1) =>
  phone.page.route(`**${path}*`, route => route.fulfill({ json }), { times })
const eventRecordId = '301000011'
const guided = '/qvapp-beta/guest-reception-sop/index?id=10100001&customerId=20100001&visitId=601000011'
/** How much of the recording that runs is in its file already. */
const storedSeconds = () =>
  phone.page.evaluate(async () => {
    // The running recording notes its path and bit rate in local storage, while its bytes lie in
    // IndexedDB.
    const { path, kbps } = JSON.parse(localStorage['phone:recording'])
    const answer = <T>(request: IDBRequest<T>) =>
      new Promise<T>(resolve => (request.onsuccess = () => resolve(request.result)))
    const database = await answer(indexedDB.open('files'))
    const file = await answer(database.transaction('files').objectStore('files').get(path))
    // An open connection could block a later upgrade or deletion of the database.
    database.close()
    // Turns bytes into seconds: 9000 bytes at 24 kbit are 72,000 bits, or 3 seconds. A file that
    // does not exist yet counts as 0.
    return ((file?.size ?? 0) * 8) / (kbps * 1000)
  })
/**
 * Waits in two steps, first until the take is marked as recording and then until its file holds
 * enough. The first step alone would let a test stop a take with nothing stored.
 */
async function recordFor(seconds: number) {
  // The app gives up a microphone that takes more than three seconds to open: the user tries again.
  const again = button(/^(重新|继续)录音$/)
  const isRecording = async () => {
    // The button may vanish between the check and the click. The short limit and the ignored
    // failure let the poll simply look again.
    if (await again.isVisible()) await again.click({ timeout: 2000 }).catch(() => {})
    return phone.page.evaluate(() => localStorage['phone:takes.sop']?.includes('"recording"'))
  }
  await expect.poll(isRecording, { timeout: 40_000, interval: 300 }).toBe(true)
  await expect.poll(storedSeconds, { timeout: 40_000, interval: 300 }).toBeGreaterThanOrEqual(seconds)
}

it('shows fields by their rules, names a missing one and keeps the form after a refusal', async () => {
  phone = await openPhone({ as: 'consultant' })
  const options = [{ valueId: '301-3', value: '子女上学' }]
  // The first field is required and the second is not. The second also has to stay hidden at
  // first, which is checked below.
  const emptyList = [
    {
      fieldId: '301',
      title: '置业目的',
      bizValueType: 1,
      required: 1,
      manualModify: 1,
      options,
      valueStructs: [],
    },
    { fieldId: '352', title: '目标学校', bizValueType: 3, manualModify: 1 },
  ]
  await answer('/v2/check-table', { code: '0', data: { checkList: null, emptyList } })
  await phone.visit(`/qvapp-beta/collect-cus-info/index?eventRecordId=${eventRecordId}`)
  await button('提交').click()
  await phone.toast('置业目的不能为空')
  expect(await phone.top.getByText('目标学校').count()).toBe(0)
  await phone.top.getByText('子女上学').click()
  // The refusal's code ends with the id of the second field. From then on the form itself reports
  // 目标学校 as missing, although its definition does not require it.
  await answer('/app/panke/table', { code: 'REQUIRED-352', msg: '请补充学校' })
  await button('提交').click()
  await phone.toast('请补充学校')
  await button('提交').click()
  await phone.toast('目标学校不能为空')
  await phone.top.getByPlaceholder('请填写').fill('文三街小学')
  await answer('/app/panke/table', { code: '0' })
  const body = sent('/app/panke/table')
  await button('提交').click()
  // The choice is sent by the id of its option and the text as a plain value. Both are still there
  // after the refusal.
  expect((await body).fieldDataList).toMatchObject([{ valueId: '301-3' }, { value: '文三街小学' }])
})

it('completes the record that was opened from a customer’s list', async () => {
  phone = await openPhone({ as: 'consultant' })
  // Two records of one customer differ in their id. The second is opened, so a form that simply
  // took the first would submit 301000012.
  const eventRecordInfos = [
    { type: 1, status: 0, name: '十二月到访', eventRecordId: '301000012' },
    { type: 1, status: 0, name: '十月到访', eventRecordId },
  ]
  await answer('/vor/v2/detail', { code: '0', data: { eventRecordInfos } })
  await phone.visit('/qvapp-beta/third/customerTrimDetails/index?vorId=10100001&customerId=30100001')
  const emptyList = [{ fieldId: '1', title: '目标学校', bizValueType: 3, manualModify: 1 }]
  await answer('/check-table', { code: '0', data: { emptyList } })
  await button(/十月到访/).click()
  await phone.top.getByPlaceholder('请填写').fill('文三街小学')
  await answer('/panke/**/table', { code: '0' })
  const body = sent('/table')
  await button('提交').click()
  expect(await body).toMatchObject({ eventRecordId, fieldDataList: [{ value: '文三街小学' }] })
})

it('takes a choice from the tree of a field and closes the tree', async () => {
  phone = await openPhone({ as: 'consultant' })
  // The choices come as a flat list, and `parentId` puts 西湖区 below 杭州. The district can be chosen
  // once its parent is opened, and the field then shows the whole path.
  const selectors = [
    { id: '1', name: '杭州', value: '杭州' },
    { id: '2', name: '西湖区', value: '西湖区', parentId: '1' },
  ]
  const emptyList = [{ fieldId: '1', title: '户籍', bizValueType: 8, manualModify: 1, selectors }]
  await answer('/v2/check-table', { code: '0', data: { emptyList } })
  await phone.visit(`/qvapp-beta/collect-cus-info/index?eventRecordId=${eventRecordId}`)
  await button(/户籍/).click()
  await button('打开杭州').click()
  await phone.top.getByText('西湖区', { exact: true }).click()
  await button('确认').click()
  await button('确认').waitFor({ state: 'hidden' })
  await text('杭州/西湖区')
})

// Runs the same steps on both variants of the detail page. The one under third/ also gets a
// customer id in its link.
it.each([
  ['', ''],
  ['third/', '&customerId=30100001'],
])('sends a cleared field from the %spanke detail', async (variant, query) => {
  phone = await openPhone({ as: 'consultant' })
  const fieldList = [
    { fieldId: '315', title: '工作单位', bizValueType: 3, value: '电力局', isShow: true, manualModify: 1 },
  ]
  await answer('/complete-table', { code: '0', data: { classList: [{ fieldList }] } })
  await answer('/table/field', { code: '0' })
  await phone.visit(
    `/qvapp-beta/${variant}panke/pankeDetail/detail?eventRecordId=${eventRecordId}&fieldId=315${query}`,
  )
  await phone.top.getByRole('textbox').fill('')
  const body = sent('/table/field')
  await button('保存').click()
  // A cleared field has to be sent as an empty string; leaving the value out would not match.
  expect(await body).toMatchObject({ fieldId: '315', value: '' })
  await text('未填写')
})

it('submits the table of the visit that was tapped last in a batch', async () => {
  phone = await openPhone({ as: 'consultant' })
  await answer('/batchTable/visits', {
    code: '0',
    data: [{ messageId: 'first' }, { messageId: 'a' }, { messageId: 'b' }],
  })
  // A placeholder until the promise below puts its own `resolve` here, which happens at once.
  let release = () => {}
  const held = new Promise<void>(resolve => (release = resolve))
  // The pattern demands a query or the end of the address after `table`, so the list of visits
  // answered above is not caught by it.
  await phone.page.route(/panke\/table(\?|$)/, async route => {
    const id = new URL(route.request().url()).searchParams.get('messageId')
    // Holds back the answer for the second visit, while the third visit's answer comes through
    // immediately.
    if (id === 'a') await held
    await route.fulfill({
      json: {
        code: '0',
        data: { fieldDataList: [{ fieldId: '1', bizSource: 1, title: '客户', value: `客户${id}` }] },
      },
    })
  })
  await phone.visit('/qvapp-beta/panke/index?type=1&messageId=x')
  await button('第2组到访').click()
  await button('第3组到访').click()
  await text('客户b')
  // Listens before the release and then waits for the whole body, so the outdated answer has truly
  // arrived when the form is submitted.
  const late = phone.page.waitForResponse(/messageId=a(&|$)/)
  release()
  await (await late).finished()
  const body = sent('/app/panke/table')
  await button('提交').click()
  // The late answer for a must not replace the table of b, neither in the message id nor in the
  // values.
  expect(await body).toMatchObject({ messageId: 'b', fieldDataList: [{ value: '客户b' }] })
})

it('filters the list by a period and a status', async () => {
  phone = await openPhone({ as: 'manager' })
  await phone.visit('/qvapp-beta/customerTrim/index')
  await phone.top.getByText('筛选').click()
  await button(/盘客表状态/).click()
  await phone.top.getByText('未完善').click()
  await button(/^(确[定认]|完成)/)
    .last()
    .click()
  await button(/日期/).click()
  await phone.top.getByText('近一月').click()
  await button(/^确[定认]$/)
    .last()
    .click()
  const body = sent('/app/panke/page')
  await button('完成').click()
  // The period is listed first although the status was picked first. It runs from the start of its
  // first day to the end of its last.
  expect((await body).tempCondition.conditions).toMatchObject([
    {
      fieldCode: 'base_time',
      values: [expect.stringContaining('00:00:00'), expect.stringContaining('23:59:59')],
    },
    { values: ['0'] },
  ])
})

it('streams a pending answer once, and opens diagnosis, cuts and the sources of a field', async () => {
  phone = await openPhone({ as: 'consultant' })
  await answer('/track/history', { code: '0', data: [{ id: '1', question: '客户在意什么', status: 0 }] })
  const streamed = phone.page.waitForRequest('**/reanalyse*')
  // The finished answer is held until the stream has been requested, so the page has to meet the
  // pending state first.
  await phone.page.route('**/get-answer*', route =>
    streamed.then(() =>
      route.fulfill({ json: { code: '0', data: [{ id: '1', status: 1, reply: '主卧朝南' }] } }),
    ),
  )
  // Each event is a data line followed by a blank line. The two pieces join to 主卧朝南, the same text
  // as the finished reply.
  const body = [
    { event: 'NODE_MESSAGE', content: '主卧' },
    { event: 'NODE_MESSAGE', content: '朝南' },
    { event: 'COMPLETE' },
  ]
    .map(chunk => `data: ${JSON.stringify(chunk)}\n\n`)
    .join('')
  await phone.page.route('**/reanalyse*', route => route.fulfill({ contentType: 'text/event-stream', body }))
  await phone.visit(`${guided}&type=4`)
  // The exact match would fail if the reply were added to the streamed text, giving 主卧朝南主卧朝南.
  await phone.top.getByText('主卧朝南', { exact: true }).waitFor()
  await button('查看接诊判断').click()
  await button('查看明细').click()
  // Both dialogs have a button 关闭, so each is closed by its own name, the inner one first.
  await phone.top.getByRole('dialog', { name: '查看明细' }).getByRole('button', { name: '关闭' }).click()
  await phone.top.getByRole('dialog', { name: '接诊判断' }).getByRole('button', { name: '关闭' }).click()
  await button('接待回溯').first().click()
  await text('录音 1/')
  await phone.top.getByRole('dialog', { name: '接待回溯' }).getByRole('button', { name: '关闭' }).click()
  await button('下一步').click()
  await phone.top.locator('.field', { hasText: '关注点' }).click()
  await button('查看来源').click()
  await text('关注点相同的客户一共')
  await text('已阅读 3 个网页')
})

it('keeps the recording of a voice review through a failed upload and a refused submit', async () => {
  phone = await openPhone({ as: 'consultant' })
  await phone.visit(
    '/qvapp-beta/guest-reception-sop/index?id=10100007&customerId=20100007&visitId=601000071&type=3&stage=2&sopId=38002',
  )
  await recordFor(2)
  // Fails the first upload only. The next tap on 结束盘客 uploads successfully and meets the refused
  // submit instead.
  await phone.page.route('**/saas/file/upload:pre*', route => route.abort(), { times: 1 })
  await button('结束盘客').click()
  await phone.toast('录音上传失败，请重试')
  await answer('/sop/v2/submit', { code: '500', msg: '服务繁忙' })
  await button('结束盘客').click()
  await phone.toast('服务繁忙')
  await answer('/sop/v2/submit', { code: '0', data: '38002' })
  // Set up after the refused submit, as it would otherwise return the body of that one.
  const body = sent('/sop/v2/submit')
  await button('结束盘客').click()
  // The customer id that is sent is the link's `id`, not its `customerId`, and the stage moves on
  // from 2 to 3. The file id shows that the recording outlived both failures.
  expect(await body).toMatchObject({
    id: '38002',
    customerId: '10100007',
    type: '3',
    stage: 3,
    fileId: expect.any(String),
  })
  await text('销经意向级别')
})

it('submits what was recorded before the microphone was taken away', async () => {
  phone = await openPhone({ as: 'consultant' })
  // Has to be installed before the app loads, so that the app already gets its microphone through
  // this wrapper.
  await phone.page.addInitScript(() => {
    // Binding keeps the method attached to its object, without which the browser refuses the call.
    const open = navigator.mediaDevices.getUserMedia.bind(navigator.mediaDevices)
    navigator.mediaDevices.getUserMedia = async wanted => {
      const stream = await open(wanted)
      // Lets the test end the microphone from outside: the track reports `ended` when the page
      // receives a `phone-call` event.
      addEventListener('phone-call', () => stream.getTracks()[0].dispatchEvent(new Event('ended')))
      return stream
    }
  })
  await phone.visit(
    '/qvapp-beta/guest-reception-sop/index?id=10100007&customerId=20100007&visitId=601000071&type=3&stage=2&sopId=38002',
  )
  await recordFor(3)
  await phone.page.evaluate(() => dispatchEvent(new Event('phone-call')))
  await text('录音已停止')
  await answer('/sop/v2/submit', { code: '0', data: '38002' })
  const body = sent('/sop/v2/submit')
  await button('结束盘客').click()
  const { fileId, duration } = await body
  expect(fileId).toBeTruthy()
  // The submitted duration must cover the three seconds that were in the file before the
  // interruption.
  expect(duration).toBeGreaterThanOrEqual(3)
})

it('goes on with the same review and its recording after a reload', async () => {
  phone = await openPhone({ as: 'consultant' })
  // This link has no `sopId`, so the review gets its id from the stubbed answer. Two answers are
  // provided because the ending submit needs one too.
  await answer('/sop/v2/submit', { code: '0', data: '38002' }, 2)
  await phone.visit(
    '/qvapp-beta/guest-reception-sop/index?id=10100007&customerId=20100007&visitId=601000071&type=3&stage=2',
  )
  await recordFor(3)
  await phone.page.reload()
  await text('录音已停止')
  // Created after the reload, so it cannot pick up a submit from before it.
  const body = sent('/sop/v2/submit')
  await button('结束盘客').click()
  const { id, fileId, duration } = await body
  expect([id, Boolean(fileId)]).toEqual(['38002', true])
  expect(duration).toBeGreaterThan(0)
})

/**
 * Names its review by `sopId`, so the tests below continue an existing one.
 */
const voiceReview =
  '/qvapp-beta/guest-reception-sop/index?id=10100007&customerId=20100007&visitId=601000071&type=3&stage=2&sopId=38002'

it('goes on recording after a call, and submits both parts as one file', async () => {
  phone = await openPhone({ as: 'consultant' })
  await phone.visit(voiceReview)
  await recordFor(4)
  await phone.page.evaluate(() => window.phone.microphone('lost'))
  await text('录音已停止，要继续录音吗？')
  await button('继续录音').click()
  await recordFor(4)
  await answer('/sop/v2/submit', { code: '0', data: '38002' })
  const body = sent('/sop/v2/submit')
  await button('结束盘客').click()
  // Four seconds are 12,000 bytes and two such parts 24,000. The limit of 15,000 lies between
  // them, so a file with just one of the parts falls short.
  const sound = await phone.page.request.get(appUrl(`/file/storage/${(await body).fileId}`))
  // 24 kbit a second
  expect((await sound.body()).length).toBeGreaterThan(5 * 3000)
})

it('keeps the recording of a user who leaves without a network', async () => {
  phone = await openPhone({ as: 'consultant' })
  await phone.visit(voiceReview)
  await recordFor(3)
  // The network is cut after the take has content and before the user leaves, so ending the review
  // cannot submit it.
  await phone.page.evaluate(() => void (window.phone.network = 'none'))
  await button('退出盘客').click()
  await phone.page.getByText('结束并提交', { exact: true }).click()
  await text('录音已保存，联网后可继续提交')
  await phone.page.getByRole('button', { name: '退出', exact: true }).click()
  // The app keeps its route in the hash of the address. Waiting for it to change makes sure that
  // the review was really left.
  await phone.page.waitForURL(url => !url.hash.includes('guest-reception-sop'))
  await phone.page.evaluate(() => void (window.phone.network = 'wifi'))

  // Opens the same review again with the network back. The stopped recording must be offered there
  // and be submitted without a new take.
  await phone.visit(voiceReview)
  await text('录音已停止')
  await answer('/sop/v2/submit', { code: '0', data: '38002' })
  const body = sent('/sop/v2/submit')
  await button('结束盘客').click()
  expect((await body).fileId).toBeTruthy()
})

it('ends a voice review without a microphone as a normal one', async () => {
  phone = await openPhone({ as: 'consultant' })
  await phone.visit('/pages/more/index')
  // The permission is withdrawn on another page, before the review opens and wants the microphone.
  await phone.page.evaluate(
    () => void (window.phone.permissions = { 'android.permission.RECORD_AUDIO': 'denied' }),
  )
  await phone.visit(voiceReview)
  // The phone's own hint leads to the settings.
  await phone.page.getByRole('button', { name: '取消', exact: true }).click()
  await button('结束盘客').click()
  await text('没有录音，仍要结束盘客？')
  await answer('/sop/v2/submit', { code: '0', data: '38002' })
  const body = sent('/sop/v2/submit')
  // The button on the page and the one in the question have the same name, and the last one is
  // taken to answer the question.
  await phone.page.getByRole('button', { name: '结束盘客', exact: true }).last().click()
  // The link opened the review as type 3, and without any recording it is submitted as type 4.
  expect(await body).toMatchObject({ type: '4', stage: 3 })
  await phone.page.waitForURL(/sop\/record\?.*type=4/)
})

it('saves a percentage as a number without a value id', async () => {
  phone = await openPhone({ as: 'consultant' })
  const fieldList = [
    { fieldId: '1', title: '首付比例', bizValueType: 4, value: '30', isShow: true, manualModify: 1 },
  ]
  await answer('/complete-table', { code: '0', data: { classList: [{ fieldList }] } })
  await answer('/table/field', { code: '0' })
  await phone.visit(`/qvapp-beta/panke/pankeDetail/detail?eventRecordId=${eventRecordId}&fieldId=1`)
  const body = sent('/table/field')
  await button('保存').click()
  // The text '30' has to go out as the number 30. Strict equality also rejects additional keys,
  // such as a value id.
  expect(await body).toEqual({ eventRecordId, fieldId: '1', value: 30 })
})

it("shows no evidence of another field when a field's recall fails", async () => {
  phone = await openPhone({ as: 'consultant' })
  // Two fields with the same value but different titles, so the buttons are told apart as 单位 甲 and
  // 学校 甲.
  const fieldList = ['单位', '学校'].map(title => ({
    fieldId: title,
    title,
    bizValueType: 3,
    value: '甲',
    isShow: true,
  }))
  await answer('/complete-table', { code: '0', data: { classList: [{ fieldList }] } })
  await answer('/ai-assisted-recall', { code: '0', data: [{ value: '电力局' }] })
  await phone.visit(`/qvapp-beta/panke/pankeDetail/detail?eventRecordId=${eventRecordId}`)
  await button('单位 甲').click()
  await text('电力局')
  await button('关闭').click()
  // The first recall succeeded and its answer is used up; this one makes the recall for the second
  // field fail.
  await answer('/ai-assisted-recall', { code: '500', msg: '服务繁忙' })
  await button('学校 甲').click()
  await button('重新加载').waitFor()
  // The offer to reload is not enough: the evidence found for the first field has to disappear as
  // well.
  await phone.top.getByText('电力局').waitFor({ state: 'detached' })
})

it('lets nobody edit the texts of a review who may only view the customer', async () => {
  phone = await openPhone({ as: 'consultant' })
  await answer('/customer-collaborate/user-authority', { code: '0', data: { authority: 'VIEW' } })
  // Listens before the visit, because the page asks for the authority while it loads.
  const asked = phone.page.waitForResponse(/user-authority/)
  await phone.visit('/qvapp-beta/guest-reception-sop/record?id=38003&vorId=10100006&type=4')
  // Tapping earlier would test the page before it knows that the user may only view.
  await (await asked).finished()
  await button('编辑跟进策略').click()
  await phone.toast('暂无编辑权限')
})
