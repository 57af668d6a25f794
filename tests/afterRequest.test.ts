/** iPhones copy, save and open web pages only in a tap, and refuse it once the page has waited for a request. */
import { afterEach, expect, it } from 'vitest'
import { moduleAccounts, type Account } from '../backend/tour'
import { openPhone, type Phone } from './phone'

declare global {
  interface Window {
    /** Texts on the clipboard, addresses of opened pages and names of saved pictures. */
    outputs: string[]
  }
}

/**
 * Runs in the page before the app's own scripts, so the app meets these replacements from the
 * start. Playwright sends the function over as text; it can therefore use nothing from this
 * module.
 */
function refuseAfterTap() {
  window.outputs = []
  let isInTap = false
  const noteTap = () => {
    isInTap = true
    // A timer without delay ends the tap in a later task. Handlers and promises that settle at
    // once still count as part of it, but code that continues after a network answer comes too
    // late.
    setTimeout(() => (isInTap = false))
  }
  // Listens in the capture phase on `window`, so the flag is set before the app's own click
  // handlers run.
  addEventListener('click', noteTap, true)
  // Checks the tap before it waits for the text. A copy that begins in time may thus receive its
  // content later, as a clipboard item with a promise does.
  const copy = async (text: () => string | Promise<string>) => {
    if (!isInTap) throw new DOMException('', 'NotAllowedError')
    window.outputs.push(await text())
  }
  navigator.canShare = () => true
  navigator.share = data => copy(() => data!.files![0].name)
  navigator.clipboard.writeText = text => copy(() => text)
  navigator.clipboard.write = ([item]) => copy(async () => (await item.getType('text/plain')).text())
  // Closes the older way of copying, so that it cannot stand in for a refused one.
  document.execCommand = () => false
  window.open = url => {
    if (isInTap) window.outputs.push(String(url))
    return null
  }
}

let phone: Phone
afterEach(async () => {
  expect(phone.errors).toEqual([])
  await phone.close()
})

/**
 * Finds each name as a text or as a label. Of several matches it takes the last in the document,
 * which favours a dialog added after the page over a button of the same name beneath it.
 */
async function tapEach(names: (string | RegExp)[]) {
  for (const name of names)
    await phone.page
      .getByText(name, { exact: true })
      .or(phone.page.getByLabel(name, { exact: true }))
      .last()
      .click()
}

const recording = '/pages/voice-detail/index?sourceType=1&id=701000012&sourceTypeId=701000012'
const passage = ['更多', '分享与下载', /^分享内容/, /^下一步/, '全选', '确定']
const content = '/qvapp-vrz/qvappPage/pages/myContent/index'
const { admin, consultant } = moduleAccounts

it.each<[Account, route: string, taps: (string | RegExp)[], output: RegExp]>([
  ['consultant', '/qvapp-customer/detail/index?id=10100001', ['快捷汇报'], /^客户名：/],
  ['consultant', recording, [...passage, '复制链接'], /^http/],
  ['consultant', recording, [...passage, '保存图片', '长按海报保存到相册', '保存'], /^录音分享.png$/],
  ['manager', '/qvapp-aicard/weeklyReport/index?reportId=9211011', ['设置', '复制链接'], /^http/],
  // Another text is copied first.
  [consultant, content, [/五大亮点/, /^去推广/, '复制链接', '复制'], /^http/],
  [
    admin,
    '/qvapp-vrz/qvappPage/adminPages/dataExhibition/index',
    ['成交统计', '前往财务系统', '打开'],
    /^http.*token=/,
  ],
])('copies, saves or opens as %s on %s', async (as, route, taps, output) => {
  phone = await openPhone({ as, userAgent: 'iPhone' })
  await phone.page.addInitScript(refuseAfterTap)
  await phone.visit(route)
  await tapEach(taps)
  // Looks at the newest output, because one case copies another text first, and polls because the
  // content may still be on its way when the last tap returns.
  await expect.poll(() => phone.page.evaluate(() => window.outputs.at(-1))).toMatch(output)
})

it.each<[Account, route: string, taps: string[], path: string, response: object, toast: string]>([
  [
    'consultant',
    '/qvapp-customer/detail/index?id=10100001',
    ['快捷汇报'],
    '**/customer/copy-tag?*',
    { code: '0', data: [] },
    '暂无客户描摹',
  ],
  [
    'manager',
    '/qvapp-customer/portrait/index?key=shared',
    ['更多', '复制链接'],
    '**/shorturl/create?*',
    { code: '1', msg: '短链服务繁忙' },
    '短链服务繁忙',
  ],
])('says only why there is nothing to copy, as %s on %s', async (as, route, taps, path, json, toast) => {
  phone = await openPhone({ as })
  const { page } = phone
  // Copying is refused here as well, so the toast has to give the reason from the response and not
  // the refusal of the clipboard.
  await page.addInitScript(() => {
    navigator.clipboard.write = async () => {
      throw new DOMException('', 'NotAllowedError')
    }
  })
  await page.route(path, request => request.fulfill({ json }))
  await phone.visit(route)
  await tapEach(taps)
  await phone.toast(toast)
})
