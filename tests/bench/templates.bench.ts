/** A data source with 1,000 items, and typing at the end of a prompt of 10,000 characters. */
import type { Bench } from './bench'
import { openSignedInPhone } from './session'

const items = Array.from({ length: 1000 }, (_, id) => ({ id: `f${id}`, name: `第${id}期销售政策.pdf` }))
const prompt = `${'请根据录音原文整理客户的需求和顾虑，'.repeat(11)}分\n`.repeat(50)

const bench: Bench = async tools => {
  const { page, context, visit } = await openSignedInPhone(tools, '13800000002')
  await page.route(/data-source\/options.*=knowledge-base/, route =>
    route.fulfill({ json: { code: '0', data: items } }),
  )
  /** Milliseconds from a tap, or from typing `text`, to the next painted frame. */
  const painted = (target: ReturnType<typeof page.locator>, text?: string) =>
    target.evaluate(async (element: HTMLInputElement, typed) => {
      const start = performance.now()
      // Like a keyboard, this edits in place; assigning `value` would lay out the whole text again.
      if (typed) document.execCommand('insertText', false, typed)
      else element.click()
      await new Promise(done => requestAnimationFrame(() => setTimeout(done)))
      return performance.now() - start
    }, text)
  /** Lets the step before finish, so that its work is not counted in the next figure. */
  const settled = () =>
    page.evaluate(async () => {
      await Promise.allSettled(document.getAnimations().map(animation => animation.finished))
      await new Promise(done => requestIdleCallback(done))
    })

  await visit('/pages/template/edit?id=410004')
  const field = page.getByLabel('分析提示词')
  await field.fill(prompt)
  await settled()
  let typing = 0
  for (const character of '客户的预算和首付') typing = Math.max(typing, await painted(field, character))

  await page.getByRole('button', { name: /^数据源/ }).click()
  await page.getByRole('button', { name: '添加数据源' }).click()
  const search = page.getByPlaceholder('搜索数据源')
  await search.click({ trial: true })
  await settled()
  const opening = await painted(page.getByRole('tab', { name: '项目知识库' }))
  await page.getByText('第0期销售政策').waitFor()
  await search.focus()
  await settled()
  const searching = await painted(search, '9')
  await page.getByText('第39期销售政策').waitFor()
  await context.close()
  return [
    { what: 'A keystroke in a prompt of 10,000 characters', unit: 'ms', value: typing, most: 50 },
    { what: 'Opening a data source of 1,000 items', unit: 'ms', value: opening, most: 100 },
    { what: 'Searching a data source of 1,000 items', unit: 'ms', value: searching, most: 100 },
  ]
}
export default bench
