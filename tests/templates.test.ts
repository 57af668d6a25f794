/** The template centre: from an empty editor to a summary on a recording, and the reminder rule. */
import { afterAll, beforeAll, expect, it } from 'vitest'
import { openPhone, type Phone } from './phone'

/**
 * One phone serves all the tests here, so each begins with its own visit, and routes set by a test
 * have to be removed at its end.
 */
let phone: Phone
beforeAll(async () => {
  phone = await openPhone({ as: 'manager' })
})
afterAll(() => phone.close())

const see = (text: string) => phone.top.getByText(text).first().waitFor()
/**
 * Several pages and dialogs can hold a button of the same name. Hidden ones are dropped and the
 * last in document order is taken, so a second tap on 删除 reaches the button of the question that
 * the first one opened.
 */
const tap = (name: string | RegExp) =>
  phone.page.getByRole('button', { name, exact: true }).locator('visible=true').last().tap()
/**
 * The wait begins with the call, so call it before the tap that sends the request and await it
 * afterwards. It gives the JSON body of the first request whose address contains the path.
 */
const sent = (path: string) =>
  phone.page.waitForRequest(request => request.url().includes(path)).then(request => request.postDataJSON())

it('writes, polishes, checks and publishes a template, which a recording can then use', async () => {
  const { page, top } = phone
  await phone.visit('/pages/template/index?isCenter=1')
  await tap('新建模板')
  await top.getByLabel('模板名称').fill('报价复盘')
  await top.getByText('面谈总结').tap()
  await tap('应用此场景')
  await top.getByLabel('分析提示词').fill('整理价格和首付')
  await tap('AI润色')
  await top.getByRole('button', { name: '不采纳' }).waitFor()
  // The polished text is neither taken nor refused yet, so this step must be stopped with a toast.
  await tap('下一步')
  await phone.toast('请先完成分析提示词润色')
  await tap('采纳')

  await tap('数据源（1）')
  await tap('添加数据源')
  for (const name of ['模板结果', '项目知识库', '业务数据']) await page.getByRole('tab', { name }).tap()
  await page.getByRole('checkbox', { name: /客户画像/ }).waitFor()
  // `count()` does not wait. The check is sound only because 客户画像, on the tab tapped last, has
  // been waited for.
  expect(await page.getByRole('checkbox', { name: /价目表/ }).count()).toBe(0)
  await page.getByRole('tab', { name: '项目知识库' }).tap()
  await page.getByRole('checkbox', { name: /价格与付款政策/ }).tap()
  await tap('确定')
  await top.getByLabel('移除价格与付款政策').waitFor()
  await tap('完成')
  // Set up before the tap, since the response could arrive before a later wait begins.
  const sample = page.waitForResponse(/template-validate-one/)
  await tap('下一步')
  // The sample's id is kept to open the same recording after publishing.
  const { id } = (await (await sample).json()).data

  await tap(/更换/)
  await top.getByPlaceholder('请输入关键词搜索').fill('林晓')
  await top
    .getByLabel(/^选择林晓/)
    .first()
    .tap()
  await tap('开始验证')
  await see('验证完成')
  const published = sent('/custom/publish')
  await tap('发布')
  // `toMatchObject` compares the length of arrays too: there must be exactly two sources, the
  // transcript first and the one chosen above second.
  expect(await published).toMatchObject({
    templateId: expect.stringMatching(/\d/),
    level2Type: 'note-summary',
    llm: expect.stringContaining('【目标】\n整理价格和首付'),
    dataSourceList: [{ sourceCode: 'transcript' }, { sourceConfig: { selectedIds: ['5121'] } }],
  })
  await top.getByLabel('报价复盘的详情').first().waitFor()

  await phone.visit(`/pages/voice-detail/index?id=${id}&sourceTypeId=${id}&sourceType=1&summaryId=none`)
  await top.getByLabel('添加总结模板').tap()
  await top.getByText('报价复盘').first().tap()
  await tap('确定（1）')
  await top.getByRole('tab', { name: /报价复盘/ }).waitFor()
  // 'hidden' is also reached when the element is gone, and so after a failure as well, which is
  // why the failed state is counted next.
  await top.getByLabel('生成中').waitFor({ state: 'hidden' })
  expect(await top.getByLabel('生成失败').count()).toBe(0)
})

it('keeps a new template that is renamed between two checks as one', async () => {
  const { page, top } = phone
  await phone.visit('/pages/template/index?isCenter=1')
  await tap('新建模板')
  await top.getByLabel('模板名称').fill('异议清单')
  await top.getByText('面谈总结').tap()
  await tap('应用此场景')
  await top.getByLabel('分析提示词').fill('列出异议')
  await tap('下一步')
  const create = '/template-center/api/template/effect/validate/task/create*'
  // Has to be in place before the first 开始验证, as it is aimed at the call that creates the check's
  // task.
  await phone.fault({ path: create, rest: 60_000 })
  await tap('开始验证')
  await tap('停止验证')
  await tap('放弃草稿')
  await tap('放弃')
  // The editor is still open after the draft is given up, so the new name goes into the same form.
  await top.getByLabel('模板名称').fill('异议与回应')
  await tap('下一步')
  await tap('开始验证')
  await see('验证完成')
  await tap('发布')
  await top.getByLabel('异议与回应的详情').first().waitFor()
  // Counted only once the new name is listed. If the second check had made another template, the
  // old name would stand beside it.
  expect(await page.getByLabel('异议清单的详情').count()).toBe(0)
})

it('asks before a new template is left only for what no check has stored', async () => {
  const { page, top } = phone
  // Goes back through the browser's history, not by a button of the page.
  const back = () => page.evaluate(() => history.back())
  await phone.visit('/pages/template/index?isCenter=1')
  await tap('新建模板')
  await top.getByLabel('模板名称').fill('预算清单')
  await top.getByText('面谈总结').tap()
  await tap('应用此场景')
  await top.getByLabel('分析提示词').fill('列出预算')
  await tap('下一步')
  await tap('开始验证')
  await see('验证完成')
  await back()
  // The check has stored 预算清单 and the first step back asked nothing. The shorter name is stored
  // nowhere, so the next step back has to ask.
  await top.getByLabel('模板名称').fill('预算')
  await back()
  await page.getByText('内容尚未保存').waitFor()
  await tap('继续填写')
  // With the stored name typed again nothing differs from what the check saved, so this time the
  // way back leads straight to the list.
  await top.getByLabel('模板名称').fill('预算清单')
  await back()
  await top.getByLabel('预算清单的详情').first().waitFor()
})

it('picks a running check up again after a reload', async () => {
  const { page } = phone
  await phone.visit('/pages/template/edit?id=410005')
  await tap('下一步')
  // A handler that does nothing leaves the request pending, so the check stays at its running
  // stage on the page.
  await page.route('**/validate/task/stream*', () => {})
  // Without this, leaving the page could end the task that is to be picked up again.
  await page.route('**/validate/task/terminate*', route => route.abort())
  const first = sent('/validate/task/stream')
  await tap('开始验证')
  const task = await first
  // The resumed stream has to reach the server, so the pending route goes before the reload.
  await page.unroute('**/validate/task/stream*')
  // The run may have ended by now; its stream still replays.
  await page.route('**/custom/detail*', async route => {
    const answer = await (await route.fetch()).json()
    // The server's own answer is passed on with only `draftStatus` replaced.
    await route.fulfill({ json: { ...answer, data: { ...answer.data, draftStatus: 2 } } })
  })
  const resumed = sent('/validate/task/stream')
  await phone.visit('/pages/template/effect-check?id=410005&isCustom=true')
  // The same request body means that the page has joined the earlier task and not begun another.
  expect(await resumed).toEqual(task)
  await see('验证完成')
  await page.unrouteAll()
})

it('saves only confirmed recipients, and restores the defaults of an unsaved rule locally', async () => {
  const { page, top } = phone
  let restores = 0
  // `Number(true)` is 1, so this counts the requests to restore the defaults on the server.
  page.on('request', request => (restores += Number(request.url().includes('restore-default'))))
  await phone.visit('/pages/template/urge-reminder?id=410012&level2Type=real-file-summary')
  await top.getByRole('checkbox', { name: /短信推送/ }).tap()
  await tap('恢复默认')
  await tap('恢复')
  await tap('添加')
  await page.getByRole('dialog').getByRole('checkbox', { name: /沈岚/ }).tap()
  await tap('取消')
  const created = sent('/alert/config/create')
  await tap('保存')
  // 短信推送 was tapped before the defaults were restored, so 0 shows that the restore reached the
  // form that is saved.
  expect(await created).toMatchObject({
    type: 10,
    smsNotificationOn: 0,
    userIds: expect.arrayContaining(['9002']),
  })
  // Checked after the save has gone out, when a request from the restore would already have been
  // counted.
  expect(restores).toBe(0)
})

it('takes the first of a list of sample records, and blank draft fields from the template', async () => {
  const { page } = phone
  // In the first test `data` is a single record whose `id` is read directly; here it is a list,
  // and the page has to cope with both.
  await page.route('**/template-validate-one*', route =>
    route.fulfill({ json: { code: '0', data: [{ id: '1', customerName: '列表首条' }, { id: '2' }] } }),
  )
  await page.route('**/draft/detail*', route =>
    route.fulfill({ json: { code: '0', data: { templateName: '', sceneCode: '', level2Type: '' } } }),
  )
  await phone.visit('/pages/template/effect-check?id=410007&isCustom=true')
  await see('列表首条')
  // The page is used again by the next test, which needs the server's own answers.
  await page.unrouteAll()
})

it('makes a template from a photo, with intent levels and an uploaded file', async () => {
  const { page, top } = phone
  await phone.visit('/pages/template/index?isCenter=1')
  await tap('拍照生成')
  await top.getByText('意向评级', { exact: true }).tap()
  await tap('应用此场景')
  await top.getByRole('button', { name: '数据源（2）' }).waitFor()
  await tap(/拍照或上传图片/)
  await page
    .getByText(/^示例图片/)
    .first()
    .tap()
  await tap('数据源（3）')
  await tap('添加数据源')
  await page.getByRole('tab', { name: '个人知识库' }).tap()
  // The event may fire during the tap, so the wait is started first and both are awaited together.
  const [chooser] = await Promise.all([page.waitForEvent('filechooser'), tap('上传本地文件')])
  await chooser.setFiles({ name: '评级标准.md', mimeType: 'text/markdown', buffer: Buffer.from('# 标准') })
  // The uploaded file arrives already ticked; a tap would take it out again.
  await page.getByRole('checkbox', { name: /评级标准/, checked: true }).waitFor()
  await tap('确定')
  await tap('完成')

  await top.getByText('去配置').tap()
  // G is tapped before A, yet the summary and the published levels put A first: the order is that
  // of the levels, not of the taps.
  for (const level of ['G级', 'A级']) await top.getByRole('switch', { name: level }).tap()
  await tap('保存')
  await see('A、G')
  await tap('下一步')
  const published = sent('/custom/publish')
  await tap('发布')
  const { llm, dataSourceList, templateConfig } = await published
  // With the `g` flag `match` returns every occurrence, so exactly one mark is expected; none
  // would give null and fail too.
  expect(llm.match(/\[\[tq:/g)).toHaveLength(1)
  // The button counted 2 sources, then 3 after the photo, and the upload makes 4. The length and
  // order of the list are compared as well.
  expect(dataSourceList).toMatchObject([
    { sourceName: '到访记录' },
    { sourceName: '跟进记录' },
    { sourceSnapshot: { selectedItems: [{ name: '评级标准.md', docType: 'markdown' }] } },
    { refId: '5111' },
  ])
  expect(templateConfig.intentLevelConfigs).toMatchObject([{ level: 'A' }, { level: 'G' }])

  const more = top.getByLabel('来访客户登记表的详情')
  await more.tap()
  await tap('删除')
  await page.getByText('删除后无法恢复').waitFor()
  await tap('删除')
  await more.waitFor({ state: 'detached' })
})
