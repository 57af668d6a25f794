/*
 * Types Markdown into the gallery's source field and compares the markup drawn from it with the
 * exact markup expected. The tests share one phone that stays on this section, and each overwrites
 * the source before it looks. Script that gets through shows itself by a dialog, which is recorded
 * among the phone's errors.
 */
import { afterAll, beforeAll, expect, it } from 'vitest'
import { openPhone, type Phone } from './phone'

let phone: Phone
const picture = '<svg xmlns="http://www.w3.org/2000/svg" width="9" height="9"/>'
beforeAll(async () => {
  phone = await openPhone()
  await phone.visit('/dev/gallery/index?section=Markdown')
  // Answers with a real picture, so that an `onload` left in the markup would fire.
  await phone.page.route('https://a.cn/**', route =>
    route.fulfill({ contentType: 'image/svg+xml', body: picture }),
  )
  // An open dialog would block the page, so it is noted as an error and dismissed.
  phone.page.on('dialog', dialog => {
    phone.errors.push(dialog.message())
    void dialog.dismiss()
  })
})
afterAll(() => phone.close())

const write = (markdown: string) => phone.page.getByLabel('来源').fill(markdown)
/**
 * Comments go first, then the wrapping div at both ends, so that the table below holds just the
 * drawn content.
 */
const drawn = async () =>
  (await phone.page.locator('#markdown-whole .block-group').innerHTML())
    .replace(/<!--.*?-->/g, '')
    .replace(/^<div>|<\/div>$/g, '')
    .trim()

it.each([
  ['<script>alert(1)</script>好', '好'],
  ['<img src="https://a.cn/1.svg" onload=alert(1)>', '<img src="https://a.cn/1.svg" loading="lazy">'],
  ['<img src="http://a.cn/1.svg">好', '<p><img src="https://a.cn/1.svg" loading="lazy">好</p>'],
  ['<img src="ftp://elsewhere.cn/a.png">好', '<p>好</p>'],
  ['<a href="javascript:alert(1)">点</a>', '<p><a>点</a></p>'],
  ['[点](javascript:alert%281%29)', '<p>[点](javascript:alert%281%29)</p>'],
  ['[点](https://a.cn)', '<p><a>点</a></p>'],
  ['<iframe src="https://a.cn"></iframe><form action="https://a.cn"><input name=a></form>好', '好'],
  ['<svg><a xlink:href="javascript:alert(1)"><text>x</text></a></svg>好', '<p>好</p>'],
  [
    '<b style="color:red;background:url(https://a.cn/x);position:fixed" class="page" id="app">好</b>',
    '<p><b style="color:red">好</b></p>',
  ],
  ['<b __proto__="1">好</b>', '<p><b>好</b></p>'],
  ['好{onclick=alert(1) .page}', '<p>好{onclick=alert(1) .page}</p>'],
  ['好{style="position:fixed"}', '<p>好</p>'],
  ['<font color="#FF4D4F" onclick="alert(1)">好</font>', '<p><font color="#FF4D4F">好</font></p>'],
  [
    '<math><mtext><table><mglyph><style><img src=x onerror=alert(1)></style></mglyph></table></mtext></math>',
    '<p></p>',
  ],
  [
    '<video src="https://a.cn/a.mp4" autoplay onplay=alert(1)></video>',
    '<p><video src="https://a.cn/a.mp4" playsinline=""></video></p>',
  ],
])('draws %s without script or foreign markup', async (markdown, html) => {
  await write(markdown)
  await expect.poll(drawn).toBe(html)
  // The list isn't emptied between rows, so an error in one also fails those after it.
  expect(phone.errors).toEqual([])
})

it('hands over the record of a tapped value', async () => {
  // The quotes are escaped for the attribute; the page must hand over the decoded record.
  await write('想买 <span md-click dataset="{&quot;fieldId&quot;:3}">三房</span>')
  await phone.page.locator('#markdown-whole').getByRole('button', { name: '三房' }).tap()
  await phone.page.getByText('markTap: {"fieldId":3}').waitFor()
})
