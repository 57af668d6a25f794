/** The business card: edited, sent, and opened by a visitor. */
import { afterAll, beforeAll, expect, it } from 'vitest'
import { openPhone, type Phone } from './phone'

let phone: Phone
beforeAll(async () => {
  phone = await openPhone({ as: 'manager' })
})
afterAll(() => phone.close())

/**
 * These bytes serve for all the uploaded files, whatever their names say.
 */
const pixel = Buffer.from(
  'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==',
  'base64',
)
const button = (name: string) => phone.top.getByRole('button', { name, exact: true })
const section = (title: string) =>
  phone.top.locator('section', { has: phone.page.getByRole('heading', { name: title, exact: true }) })
/**
 * Both lists offer the same sources, so the section decides which list the chosen files belong to.
 */
async function addTo(title: string, source: string) {
  await section(title).getByRole('button', { name: /^添加/ }).first().tap()
  await phone.page.getByRole('dialog').getByText(source).tap()
}

it('adds files to the list that asked for them, and keeps a deleted one deleted', async () => {
  const { page, top, visit } = phone
  await visit('/pages/selfCard/selfCard')
  await button('编辑名片').tap()
  await section('项目资料').getByLabel('删除').first().tap()

  // The picker is opened for one list and left without a choice, then opened for the other. A page
  // that remembered the first caller would put the file in the wrong list.
  await addTo('项目资料', '项目知识库')
  await top.getByPlaceholder('搜索文件').waitFor()
  await page.goBack()
  await addTo('AI问答', '项目知识库')
  // A windowed list takes no taps while it scrolls, and each retry of a tap scrolls it again.
  await top.getByPlaceholder('搜索文件').fill('竞品对比')
  await top.getByPlaceholder('搜索文件').press('Enter')
  // The search has to narrow the list to one row before the tap, or the tap could still meet the
  // unfiltered list.
  await expect.poll(() => top.getByRole('checkbox').count()).toBe(1)
  await top
    .getByRole('checkbox', { name: /竞品对比/ })
    .first()
    .tap()
  await top.getByRole('button', { name: /^确定/ }).tap()
  await section('AI问答')
    .getByText(/竞品对比/)
    .waitFor()

  await addTo('项目资料', '微信聊天记录')
  await section('AI问答').getByText('本周房源价格表.pdf').waitFor()
  // Neither name may be here: 竞品对比 was picked for the other list, and 户型手册 must not return after
  // the deletion above, though files were added since.
  expect(await section('项目资料').innerText()).not.toMatch(/竞品对比|户型手册/)

  await top.getByLabel('职位').fill('案场负责人')
  // The preview has to show the title before it is saved, and going back must not lose it, since
  // the save comes only afterwards.
  await button('预览').tap()
  await top.getByText('案场负责人').waitFor()
  await page.goBack()
  await button('保存').tap()
  await button('发名片').waitFor()
  await top.getByText('案场负责人').waitFor()
})

it('shares the ticked files by a code whose page counts the visit', async () => {
  const { page, top, visit } = phone
  await visit('/pages/selfCard/selfCard')
  await button('发名片').tap()
  await top
    .getByRole('checkbox', { name: /样板间/ })
    .first()
    .tap()
  await button('AI分身设置').tap()
  await top.getByText('AI分身问答数据范围').waitFor()
  await top.getByText('全选').tap()
  await button('确认').tap()

  // The wait and the tap start together, so a quick response can't slip by before anybody listens
  // for it.
  const [response] = await Promise.all([
    page.waitForResponse('**/share-records*'),
    button('面对面扫码').tap(),
  ])
  await page.getByAltText('名片二维码').waitFor()
  // Ticking the whole range has to send several groups of files, not just the one that was open.
  expect(response.request().postDataJSON().aiFileGroups.length).toBeGreaterThan(1)
  const { shareToken } = (await response.json()).data
  // This request comes from Node and not from the phone's browser, so it carries none of the
  // phone's cookies, as with a stranger who scans the code. The path is resolved against the
  // origin of the current page.
  const cardPage = await (
    await fetch(new URL(`/web/business-card?shareToken=${shareToken}`, page.url()))
  ).text()
  expect(cardPage).toContain('样板间')
  // Only the ticked file may reach the visitor; this one was left unticked.
  expect(cardPage).not.toContain('航拍')

  // The fetch above was the visit, so the card's owner must now find a visitor who came by the
  // code.
  await visit('/pages/selfCard/selfCard')
  await top.getByText('扫码访客').waitFor()
})

it('saves personal files, uploads, links and pictures, and shows them when reopened', async () => {
  const { page, top, visit } = phone
  await visit('/pages/selfCard/selfCard')
  await button('编辑名片').tap()

  await addTo('项目资料', '个人知识库')
  const personalFile = top.getByRole('checkbox', { name: /\.(pdf|docx|xlsx)/ }).first()
  await personalFile.tap()
  // A dot doesn't match a line break, so the match stays within the line of the file name and
  // leaves out the size or date around it.
  const [personalName] = (await personalFile.innerText()).match(/.+\.(pdf|docx|xlsx)/)!
  await top.getByRole('button', { name: /^确定/ }).tap()

  const [chooser] = await Promise.all([page.waitForEvent('filechooser'), addTo('项目资料', '本地文件')])
  // All three claim to be PNG pictures, so only the name can tell that the archive has to be
  // dropped. The other two must get through, the one with `#` in its name included.
  await chooser.setFiles(
    ['沙盘.png', '3#楼价目表.xlsx', '安装包.zip'].map(name => ({
      name,
      mimeType: 'image/png',
      buffer: pixel,
    })),
  )
  await phone.toast('已过滤1个格式不支持的文件')

  await addTo('项目资料', '网页链接')
  const form = page.getByRole('dialog', { name: '添加网页链接' })
  await form.getByLabel('页面标题').fill('VR看房')
  await form.getByLabel('网页链接').fill('https://example.com/vr')
  await form.getByText('确定').tap()

  await button('微信二维码').tap()
  await page.getByText('示例图片：楼盘外观').tap()
  await phone.toast('上传成功')
  await button('保存').tap()
  // The editor is opened again after the save, so what is read below comes from the stored card
  // and not from the form that was just filled in.
  await button('编辑名片').tap()
  await button('微信二维码').locator('img').waitFor()
  const listed = await section('项目资料').innerText()
  for (const name of [personalName, '沙盘.png', '3#楼价目表.xlsx', 'VR看房']) expect(listed).toContain(name)
})

it('filters the visitors and opens the questions of one', async () => {
  // The sample visitors are a consultant's own customers.
  await phone.close()
  // The variable is assigned anew, so the closing hook at the top closes this phone; the first one
  // had to be closed here.
  phone = await openPhone({ as: 'consultant' })
  const { page, top, visit } = phone
  await visit('/pages/selfCard/selfCard')
  await top.getByText('累计看过').tap()
  await button('筛选').tap()
  // Finishing without a choice must be refused with a hint, and the filter must stay open for the
  // next taps.
  await button('完成').tap()
  await phone.toast('请选择看过/问过')
  await top.getByRole('button', { name: /看过\/问过/ }).tap()
  await page.getByRole('dialog').getByText('问过', { exact: true }).tap()
  await page.getByRole('dialog').getByText('确认').tap()
  await button('完成').tap()
  await top
    .getByText(/条消息/)
    .first()
    .tap()
  await top.getByText('南北通透').waitFor()
})
