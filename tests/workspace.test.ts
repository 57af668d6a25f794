/** The agent workspace against the local back end. The manager's workspace is this file's own. */
import { afterAll, beforeAll, expect, it } from 'vitest'
import { openPhone, type Phone } from './phone'

/**
 * One phone serves all three tests, so what one leaves behind, stored data and errors included, is
 * there for the next.
 */
let phone: Phone
beforeAll(async () => {
  phone = await openPhone({ as: 'manager' })
})
afterAll(() => phone.close())

/**
 * Takes the last visible match, since a text can occur in several messages or in pages that are
 * hidden. The long timeout leaves room for replies that arrive in pieces.
 */
const see = (text: string | RegExp) =>
  phone.page.getByText(text).filter({ visible: true }).last().waitFor({ timeout: 30_000 })
/**
 * `exact` applies to strings only; a pattern may match part of a name. The last match is the one
 * latest in the document, such as the button of a dialog opened over the page.
 */
const tap = (name: string | RegExp) => phone.page.getByRole('button', { name, exact: true }).last().tap()
async function say(text: string) {
  await phone.top.locator('textarea').fill(text)
  await tap('发送')
}

it('sends a skill and a file, rejoins the reply after a reload, and manages the conversation', async () => {
  const { page, top } = phone
  await phone.visit('/qvapp-vor-claw/index/index')
  await tap('技能')
  await page.getByRole('checkbox', { name: /报告撰写/ }).tap()
  await tap('完成（1）')
  // Left without await until after the tap, which is what opens the chooser; awaiting it here
  // would block.
  const chooser = page.waitForEvent('filechooser')
  await tap('附件')
  await (
    await chooser
  ).setFiles({ name: '到访记录.txt', mimeType: 'text/plain', buffer: Buffer.from('到访') })
  await see('到访记录.txt')
  const sent = page.waitForResponse(/chat\/stream$/)
  await say('导出跟进报告')
  const { conversationId, fileIds } = (await sent).request().postDataJSON()
  expect(fileIds).toHaveLength(1)

  // The response counts as received once its headers are in, so the reply may still be streaming
  // when this visit leaves it.
  await phone.visit(`/qvapp-vor-claw/index/index?conversationId=${conversationId}`)
  await see(/客户情况报告-/)
  // One match in total: a rejoined reply must not appear twice. Counting does not wait, so the
  // report has to be seen first.
  expect(await top.getByText(/没有跟进|暂未发现风险/).count()).toBe(1)
  expect(await top.locator('.question').innerText()).toMatch(/报告撰写\s+到访记录.txt\s+导出跟进报告/)
  await tap(/客户情况报告-/)
  await see('文件正在准备中，请稍后重试')

  await tap('历史会话')
  await tap('更多：导出跟进报告')
  await page.getByRole('menuitem', { name: '重命名' }).tap()
  // The spaces must be trimmed on saving: the exact button name looked up below has none after the
  // colon.
  await page.getByPlaceholder('请输入会话名称').fill(' 跟进报告 ')
  await tap('确定')
  await tap('更多：跟进报告')
  await page.getByRole('menuitem', { name: '删除' }).tap()
  await tap('删除')
  await see('删除成功')
  await tap('返回')
  await see(/嗨~/)
}, 120_000)

it('continues an old conversation, and starts a new one from a template made for one project', async () => {
  const { page, top } = phone
  await phone.visit('/qvapp-vor-claw/index/index?conversationId=conv_legacy')
  await see('意向等级分布')
  await say('模拟失败')
  await see('模型服务暂时不可用，请稍后重试')
  // A file of the old conversation is not known under the id of the new one.
  await tap(/客户情况报告-/)
  await page.getByRole('dialog', { name: /客户情况报告-/ }).waitFor()
  await tap('关闭')

  await tap('模板')
  await tap('新建模板')
  await page.getByPlaceholder('请输入模板名称').fill('意向速览')
  await page.getByPlaceholder('请输入模板内容').fill('看看客户分布')
  await page.getByText('指定项目').tap()
  await tap(/可见范围/)
  await page.getByRole('checkbox', { name: '云栖雅苑' }).tap()
  await tap('确定')
  await tap('创建')
  await tap(/意向速览/)
  await tap('使用此模板')
  await page.getByText('在新会话中发送').tap()
  // The list must hold this question alone; one from the old conversation, such as 模拟失败, would
  // show that no new one was started.
  await expect
    .poll(() => top.locator('.question').allInnerTexts(), { timeout: 30_000 })
    .toEqual(['看看客户分布'])
  await see('意向等级分布')
}, 120_000)

it("creates and pauses a task, and opens a run's conversation", async () => {
  const { top } = phone
  await phone.visit('/qvapp-vor-claw/schedule/index')
  await tap('新建任务')
  await top.getByPlaceholder('请输入任务名称').fill('周三盘客')
  await top.getByLabel('任务描述').fill('盘点高意向客户')
  await top.getByText('每周', { exact: true }).tap()
  await tap('三')
  await tap(/执行时间/)
  // Confirms the time picker untouched, so the 08:00 expected below is the time it offers by
  // itself.
  await tap('确定')
  await tap('保存')
  await see('每周三 08:00')
  const card = top.locator('article', { hasText: '周三盘客' })
  await card.getByRole('button', { name: '暂停' }).tap()
  await card.getByText('已暂停').waitFor()
  await top.getByText('执行成功').first().tap()
  await tap('思考过程')
  await see('查询客户跟进情况')
  // Checked once, at the end, for everything the shared phone went through.
  expect(phone.errors).toEqual([])
}, 120_000)
