/** A recording with five thousand sentences: opening it, reading, following the sound, searching. */
import type { Page } from 'playwright-core'
import type { Bench } from './bench'

const sentences = 5000
/** ms; the sound of the sample is long enough for the first hundreds. */
const pace = 700

/**
 * The sentences alternate between the two roles, differ in length from 6 to 25 characters after
 * their number, and follow each other without gaps. Index 9, for example, is the customer's, takes
 * 6 + 63 % 20 = 9 characters, lasts from 6300 to 7000 ms and has 2 comments, as 9 divides by 9.
 */
const transcript = () => ({
  talkRatios: [
    { role: '销售顾问', roleKey: -1, ratio: 60 },
    { role: '客户', roleKey: 0, ratio: 40 },
  ],
  texts: Array.from({ length: sentences }, (_, index) => ({
    role: index % 2 ? '客户' : '销售顾问',
    roleKey: index % 2 ? 0 : -1,
    text: `第${index}句，${'这个户型的主卧和客厅都朝南，冬天下午三点还有阳光。'.slice(0, 6 + ((index * 7) % 20))}`,
    beginTime: index * pace,
    endTime: (index + 1) * pace,
    commentaryNum: index % 9 ? 0 : 2,
  })),
})

/** From the answer until the first sentences have been drawn. */
const watchForSentences = () => {
  const look = () => {
    // Looking once a frame ends at the first sentence found; the `return` keeps the measuring
    // below from running before that.
    if (!document.querySelector('[data-sentence]')) return requestAnimationFrame(look)
    requestAnimationFrame(() =>
      setTimeout(() => {
        // `responseEnd` and `performance.now()` count from the same start of the page, so their
        // difference leaves out the loading before the answer.
        const { responseEnd } = performance
          .getEntriesByType('resource')
          .find(({ name }) => name.includes('/audio/text')) as PerformanceResourceTiming
        Object.assign(window, { openedIn: performance.now() - responseEnd })
      }),
    )
  }
  requestAnimationFrame(look)
}

/** The longest frame while `step` is called at every frame. */
const longestFrame = (page: Page, seconds: number, step = '') =>
  page.evaluate(`(async () => {
    const area = document.querySelector('.page:not([inert]) .page-scroller')
    let longest = 0
    let last = await new Promise(requestAnimationFrame)
    for (const end = last + ${seconds * 1000}; last < end; ) {
      ${step}
      const now = await new Promise(requestAnimationFrame)
      longest = Math.max(longest, now - last)
      last = now
    }
    return longest
  })()`) as Promise<number>

/** From the word until its hits are counted on the screen. */
const search = (page: Page, word: string) =>
  page.evaluate(async word => {
    const field = document.querySelector<HTMLInputElement>('.search-bar input')!
    field.value = word
    // Setting `value` from a script fires no event, so the field's listeners are told by hand. The
    // frame after it keeps the work of typing out of the search's time.
    field.dispatchEvent(new Event('input'))
    await new Promise(requestAnimationFrame)
    const began = performance.now()
    // Unlike `submit()`, this fires the form's submit event, which a handler needs in order to
    // start the search.
    field.form!.requestSubmit()
    await new Promise(requestAnimationFrame)
    await new Promise(done => setTimeout(done))
    return performance.now() - began
  }, word)

const bench: Bench = async tools => {
  const { page, context } = await tools.openPhone()
  // The answer is turned into text once, so the runs share the same body and building it costs
  // them nothing.
  const body = JSON.stringify({ code: '0', msg: '', data: transcript() })
  await page.route('**/out/audio/text*', route => route.fulfill({ contentType: 'application/json', body }))
  await page.addInitScript(watchForSentences)
  const url = `${tools.appUrl}/#/pages/voice-detail/index?type=outside&token=sample-passage`
  const open = async () => {
    await page.goto('about:blank')
    await page.goto(url)
    // The wait ends when the watcher has stored its figure. Passing through the blank page gave
    // this run a new `window`, so an older figure cannot be read.
    const time = await page.waitForFunction(() => (window as { openedIn?: number }).openedIn)
    return (await time.jsonValue())!
  }
  const opened = await tools.quickest(open)
  await page.waitForTimeout(1500)

  // The step is pasted as source into the loop and runs once a frame, where `area` is the scroller
  // of the active page.
  const scrolled = await tools.quickest(() => longestFrame(page, 3, 'area.scrollTop += 90'), 3)
  await page.locator('.play-button').click()
  await page.waitForTimeout(1000)
  // No step is given here: the sound is playing, and any scrolling is the page's own.
  const followed = await tools.quickest(() => longestFrame(page, 4), 3)
  await page.locator('.play-button').click()

  await page.getByLabel('搜索原文').first().click()
  await page.locator('.search-bar input').waitFor()
  let round = 0
  // The words take turns, so that successive runs search for something new. They also differ in
  // hits: '朝南' needs at least 13 characters of the sample and '阳光' at least 24, so the second
  // occurs in far fewer sentences.
  const found = await tools.quickest(() =>
    search(page, ['朝南', '阳光', '主卧', '下午', '客厅'][round++ % 5]),
  )
  await context.close()
  return [
    { what: `Opening ${sentences} sentences`, unit: 'ms', value: opened, most: 300 },
    { what: 'Longest frame while they scroll', unit: 'ms', value: scrolled, most: 50 },
    { what: 'Longest frame while they follow the sound', unit: 'ms', value: followed, most: 50 },
    { what: 'A search in them', unit: 'ms', value: found, most: 50 },
  ]
}
export default bench
