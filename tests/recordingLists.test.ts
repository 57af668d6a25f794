/** Finding, filing, binding and questioning recordings. */
import { afterEach, expect, it } from 'vitest'
import { openPhone, type Phone } from './phone'

let phone: Phone
// Adds a condition to each test: the phone must have gathered no errors by its end.
afterEach(async () => {
  expect(phone.errors).toEqual([])
  await phone.close()
})

/**
 * The exact match applies to plain strings only. A regular expression is searched for within the
 * name unless it has its own anchors.
 */
const button = (name: string | RegExp) => phone.top.getByRole('button', { name, exact: true })
const dialog = (name: string) => phone.page.getByRole('dialog', { name, exact: true })
/**
 * Looks for the button inside the named dialog, because labels such as 确定 occur in several
 * dialogs.
 */
const answer = (name: string, choice: string | RegExp) =>
  dialog(name).getByRole('button', { name: choice, exact: true }).click()
const toast = (text: string) => phone.page.getByText(text, { exact: true }).waitFor()
const filmed = '701000012'

it('files a recording in a new folder, and returns to all recordings when that folder is deleted', async () => {
  phone = await openPhone({ as: '13800000013' })
  const { top } = phone
  await phone.visit('/qvapp-aicard/recordingCenter/index')
  await button('更多操作').first().click()
  await button('移动到文件夹').click()
  // Confirms with no folder chosen, to get the hint that one is needed.
  await answer('移动到文件夹', '确定')
  await toast('请选择目标文件夹')
  await button('新建文件夹').click()
  await top.getByPlaceholder('请输入文件夹名称').fill(' 待复盘 ')
  await answer('新建文件夹', '确定')
  await top.getByRole('radio', { name: '待复盘' }).click()
  await answer('移动到文件夹', '确定')
  await top.getByRole('tab', { name: /待复盘/ }).click()
  // Exactly the one recording that was moved may be in the new folder.
  await expect.poll(() => top.locator('.center-card').count()).toBe(1)

  await button('我的文件夹').click()
  await button(/待复盘/).click()
  await button(/删除文件夹/).click()
  await phone.page.getByRole('button', { name: '删除', exact: true }).click()
  await top.getByText('暂无自定义文件夹').waitFor()
  await button('返回').click()
  // The deleted folder held one card, so more than one shows that the list has gone back to all
  // recordings.
  await expect.poll(() => top.locator('.center-card').count()).toBeGreaterThan(1)

  await button('筛选').click()
  await button(/转写状态/).click()
  await top.getByRole('radio', { name: '文本转写失败' }).click()
  await button('确认').click()
  await button('完成').click()
  // Counts the cards that lack the chosen state. Polling gives the filtered list time to replace
  // the old one.
  await expect.poll(() => top.locator('.center-card', { hasNotText: '文本转写失败' }).count()).toBe(0)
  await top.getByRole('tab', { name: '客户面谈' }).click()
  await top
    .getByText(/的接待$/)
    .first()
    .waitFor()
})

it('shares a note, recycles and restores it, and applies the stored filter', async () => {
  // No other test adds recordings for this consultant while they are counted.
  phone = await openPhone({ as: '13800000013', permissions: ['clipboard-read', 'clipboard-write'] })
  const { top } = phone
  await phone.visit('/qvapp-aicard/saleNote/index')
  const count = top.getByText(/共 \d+ 条录音/)
  await count.waitFor()
  // Keeps the whole label, for instance 共 8 条录音. It must vanish after the deletion and come back
  // unchanged after the restore, so another test that adds recordings for this user would upset
  // it.
  const total = await count.innerText()
  await button('更多操作').first().click()
  await answer('更多', '分享')
  await answer('分享', '复制链接')
  await toast('复制成功')

  await button('更多操作').first().click()
  await answer('更多', '删除')
  await answer('确认删除', '确认删除')
  await top.getByText(total).waitFor({ state: 'detached' })
  await button('更多').click()
  // The entry of the recycle bin has to show its count along with its name.
  await answer('更多', /回收站.*1条/)
  await button('恢复').click()
  await answer('确认恢复', '确认恢复')
  await top.getByText('回收站是空的').waitFor()
  await button('返回').click()
  await top.getByText(total).waitFor()

  await button('筛选').click()
  await top.getByText('分析失败').click()
  await button('完成').click()
  await top.getByText('没有符合筛选条件的录音').waitFor()
})

it('binds a recording to a second visit after both previews, marks it invalid, and rebinds it on the page', async () => {
  phone = await openPhone({ as: '13800000015' })
  const { top } = phone
  // A locator is looked up anew at each use, so this means whichever card is first at that moment,
  // on both pages visited below.
  const card = top.locator('.note-card').first()
  await phone.visit('/qvapp-aicard/resouce/index')
  await top.getByRole('tab', { name: '已绑定' }).click()
  await button('更换来访单').first().click()
  // Ticks a visit that is not bound yet and leaves the present one ticked, which is why two
  // customers are expected on the card afterwards.
  await top.getByRole('checkbox', { checked: false }).first().click()
  await button('确定关联').click()
  await answer('绑定录音', '确认')
  // The models can be edited before the analysis is confirmed. The inner dialog 沟通表现 is confirmed
  // first, then the outer one.
  await answer('选择模型并重新分析', '编辑')
  await answer('选择模型并重新分析', /沟通表现/)
  await dialog('沟通表现')
    .getByText(/沟通表现模型|最高分/)
    .waitFor()
  await answer('沟通表现', '确定')
  await answer('选择模型并重新分析', '确认')
  await expect.poll(() => card.locator('.note-customer').count()).toBe(2)

  await button('修改状态').first().click()
  await top.getByText('无效录音').click()
  // The state alone is not accepted. The hint asks for a remark, and choosing 声音模糊 supplies it.
  await answer('修改录音状态', '确定')
  await toast('请输入备注')
  await top.getByText('声音模糊').click()
  await answer('修改录音状态', '确定')
  await card.getByText('备注：声音模糊').waitFor()

  await phone.visit('/qvapp-aicard/saleNote/index')
  await card.getByText('客户面谈').waitFor()
  // The sibling selector finds cards where one customer directly follows another, that is, cards
  // with at least two. Once a visit is unbound, the same locator finds nothing.
  const grouped = top.locator('.note-card', { has: phone.page.locator('.note-customer + .note-customer') })
  await grouped.getByRole('button', { name: '更多操作' }).click()
  await answer('更多', '绑定')
  // Clears the last ticked visit, so that binding the selection again leaves one customer fewer.
  await top.getByRole('checkbox', { checked: true }).last().click()
  await button('绑定选中').click()
  await card.getByText('客户面谈').waitFor()
  await expect.poll(() => grouped.count()).toBe(0)
})

it('searches a transcript, steps through the hits, and rates an answer of the assistant', async () => {
  phone = await openPhone({ as: 'consultant' })
  const { top } = phone
  await phone.visit(`/qvapp-aicard/resouce/detail-base?id=${filmed}`)
  await button('搜索').click()
  await top.getByPlaceholder('搜索原文').fill('您')
  await phone.page.keyboard.press('Enter')
  await button('下一处').click()
  // Waits for the second hit whatever their total is, as in 2/7.
  await top.getByText(/^2\/\d+$/).waitFor()
  await button('话术点').click()
  // Passes over entries marked `none` and opens the first of the others.
  await dialog('录音质检').locator('.item:not(.none)').first().click()
  await button('试听片段').click()
  await top.getByText(/#提及.*的话术/).waitFor()

  await phone.visit(`/qvapp-aicard/robot/index?id=${filmed}`)
  await button('客户基本情况').click()
  await top.locator('.bubble').getByRole('button', { name: '购房预算' }).click()
  await button('没帮助').click()
  await top.getByText('内容不准确').click()
  await button('提交').click()
  await toast('已反馈')
})

it('files a passage as an example, and reports an upload that does not arrive', async () => {
  phone = await openPhone({ as: 'consultant' })
  const { top } = phone
  await phone.visit('/qvapp-aicard/saleNote/uploading')
  await button('录音未上传？去反馈').click()
  await top.getByText('其他问题').click()
  await answer('问题反馈', /确定|确认/)
  await toast('反馈成功')
  // Closes what is still open after the feedback. Either label will do, and the last such button
  // on the page is taken.
  await phone.page
    .getByRole('button', { name: /确定|确认/ })
    .last()
    .click()

  await phone.visit(
    `/qvapp-aicard/resouce/edit-book?audioId=${filmed}&rhetoricBeginTime=0&rhetoricEndTime=30000`,
  )
  // Matched by the beginning of its label, so the text after the colon does not matter. The same
  // goes for the title below.
  await button(/^说辞名：/).click()
  await answer('选择说辞', '确定')
  await button(/^标题：/).click()
  await button('三房户型').click()
  await button('确定').click()
  await toast('添加成功')
})
