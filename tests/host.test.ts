/*
 * Drives the page stack through window.host in a browser and checks the hooks, refused and failed
 * moves, the browser's own navigation, and what a page keeps. Each test starts at plain page 1 on
 * a new phone; a page's n names it both in the hook log and in the stack. Moves run inside the
 * page and give true or a reason, after which the tests compare the log, the stack and the
 * browser's history entry. Reading the log empties it, so a test reads it once after its
 * preparations to see only the hooks of the next move. Errors left on the phone at the end fail
 * the test, so one that provokes errors has to take them out.
 */
import { afterEach, beforeEach, describe, expect, it } from 'vitest'
import { appUrl, openPhone, type Phone } from './phone'

let phone: Phone
beforeEach(async () => {
  phone = await openPhone()
})
// The list is checked after the closing, so that a failed check does not leave the browser page
// open.
afterEach(async () => {
  const { errors } = phone
  await phone.close()
  expect(errors).toEqual([])
})

const plain = (n: number | string) => `/dev/host/plain?n=${n}`

/** What the pages went through since the last time this was asked. */
const steps = () => phone.page.evaluate(() => window.host.log.splice(0).join(' · '))
/**
 * Lists the pages from the bottom to the top, such as "1 2". A page without n appears with its
 * route, which has no leading slash: "dev/host/long".
 */
const stack = () =>
  phone.page.evaluate(() =>
    window.host
      .pageStack()
      .map(page => page.query.n ?? page.route)
      .join(' '),
  )
type Host = Window['host']
/**
 * The function travels to the browser as source text. It can use its host argument and globals of
 * the page but no variable or helper of this file, so the callbacks spell their addresses out. The
 * result is true, or the reason of the failure, such as "notFound".
 */
const move = <T>(work: (host: Host) => Promise<T>) =>
  phone.page.evaluate(`(${work})(window.host).then(({ ok, error }) => ok || error.reason)`)

/** The n of the page that can be seen. */
const shown = () => phone.top.locator('h2').innerText()
/**
 * Waits out a move that nobody can await, such as one by the browser's back. The pause gives it
 * time to begin, since before that no animation would be running and the second wait would pass at
 * once. The last frame lets the final state be drawn. An endless animation on the page would keep
 * this from resolving.
 */
async function settle() {
  await phone.page.waitForTimeout(400)
  await phone.page.waitForFunction(() =>
    document.getAnimations().every(({ playState }) => playState !== 'running'),
  )
  await phone.page.evaluate(() => new Promise(requestAnimationFrame))
}
/**
 * The app's own position in the history, kept in the entry's state, together with the address. The
 * second page gives [2, '#/dev/host/plain?n=2'].
 */
const entries = () => phone.page.evaluate(() => [history.state?.at, location.hash])

// Runs after the hook that opens the phone. "ready" is the last hook of an opening; emptying the
// log any earlier would let late hooks of page 1 slip into the first check of a test.
beforeEach(async () => {
  await phone.visit(plain(1))
  await phone.page.waitForFunction(() => window.host.log.includes('plain1 ready'))
  await steps()
})

describe('the order of the hooks', () => {
  it('is that of each move', async () => {
    // The old page is hidden before the new one is even set up, and "ready" comes after "show".
    expect(await move(host => host.openPage('/dev/host/plain?n=2'))).toBe(true)
    expect(await steps()).toBe(
      'plain1 hide · plain2 setup · plain2 load · plain2 mounted · plain2 show · plain2 ready',
    )
    // A replaced page is not hidden but unloaded. It leaves the document only after its successor
    // has been set up and loaded.
    expect(await move(host => host.replacePage('/dev/host/plain?n=3'))).toBe(true)
    expect(await steps()).toBe(
      'plain2 unload · plain3 setup · plain3 load · plain2 unmounted · plain3 mounted · plain3 show · plain3 ready',
    )
    await move(host => host.openPage('/dev/host/plain?n=4'))
    await steps()
    // Pages 1, 3 and 4 are open. Unloading goes from the top down, unmounting from the bottom up,
    // and only the page that comes into view is shown.
    expect(await move(host => host.goBack(2))).toBe(true)
    expect(await steps()).toBe(
      'plain4 unload · plain3 unload · plain3 unmounted · plain4 unmounted · plain1 show',
    )
    await move(host => host.openPage('/dev/host/plain?n=5'))
    await steps()
    // Both open pages are unloaded before page 6 is set up, and unmounted before it is mounted.
    expect(await move(host => host.relaunch('/dev/host/plain?n=6'))).toBe(true)
    expect(await steps()).toBe(
      'plain5 unload · plain1 unload · plain6 setup · plain6 load · plain1 unmounted · plain5 unmounted · plain6 mounted · plain6 show · plain6 ready',
    )
    await expect.poll(stack).toBe('6')
  })

  it('is kept at a system back and when the app goes to the background', async () => {
    await move(host => host.openPage('/dev/host/plain?n=2'))
    await steps()
    // This goes through the browser's history and not through a host call, yet must give the same
    // order as goBack.
    await phone.page.goBack()
    await settle()
    expect(await steps()).toBe('plain2 unload · plain2 unmounted · plain1 show')

    const turnTo = (state: string) =>
      phone.page.evaluate(now => {
        // An own property hides the browser's getter. It has to be configurable, or the second
        // call could not redefine it. The browser knows nothing of the change, so the event is
        // sent by hand.
        Object.defineProperty(document, 'visibilityState', { value: now, configurable: true })
        document.dispatchEvent(new Event('visibilitychange'))
      }, state)
    await turnTo('hidden')
    expect(await steps()).toBe('plain1 hide')
    await turnTo('visible')
    expect(await steps()).toBe('plain1 show')

    await turnTo('hidden')
    // In the background a new page is made and mounted, but its "show" and "ready" wait until the
    // app is visible. Page 1 was hidden by the background already and is not hidden a second time.
    await move(host => host.openPage('/dev/host/plain?n=3'))
    expect(await steps()).toBe('plain1 hide · plain3 setup · plain3 load · plain3 mounted')
    await turnTo('visible')
    expect(await steps()).toBe('plain3 show · plain3 ready')
  })

  it('switches to a tab page that is open by going back to it, else starts afresh', async () => {
    await move(host => host.openPage('/dev/host/long'))
    await steps()
    // The address has no n, yet the open page with n=1 is found: the route decides, not the query.
    expect(await move(host => host.switchTab('/dev/host/plain'))).toBe(true)
    expect(await steps()).toBe('long unload · long unmounted · plain1 show')
    // The long page was closed by the switch before, so this time the stack is emptied and holds
    // that page alone.
    expect(await move(host => host.switchTab('/dev/host/long'))).toBe(true)
    await expect.poll(stack).toBe('dev/host/long')
  })
})

describe('moves that do not take place', () => {
  it('change nothing and run no hook', async () => {
    // Page 1 is the only page, so there is nothing to go back to.
    expect(await move(host => host.goBack())).toBe('notFound')
    expect(await move(host => host.openPage('/dev/host/nowhere?x=1'))).toBe('notFound')
    await phone.page.getByText('该功能暂未开放').waitFor()
    expect(await move(host => host.openPage(''))).toBe('notFound')

    await phone.page.evaluate(() =>
      window.host.guardMoves('test', { before: ({ url }) => !url?.includes('n=9'), after: () => {} }),
    )
    // The guard is asked before any hook runs, so page 1 is not unloaded for a move that is then
    // refused.
    expect(await move(host => host.relaunch('/dev/host/plain?n=9'))).toBe('refused')
    expect(await steps()).toBe('')
    await expect.poll(stack).toBe('1')
  })

  it('say that the code did not load, and work after the reload that is offered once the server answers', async () => {
    const { page } = phone
    const open = () => move(host => host.openPage('/dev/host/long'))
    const question = page.locator('.phone-question')
    // Covers the page's code under several forms of its address. The import fails as it would
    // without a connection.
    await page.route(/long\.page|long-|\/long/, route => route.abort())
    // Only the next request for the app's own address fails. The first try thus finds the server
    // silent and gives a toast; the second finds it answering and gets the question.
    await page.route(appUrl(), route => route.abort(), { times: 1 })
    expect(await open()).toBe('failed')
    await phone.toast('页面加载失败，请检查网络后重试')
    expect(await steps()).toBe('')

    // The result is not awaited for a value, only for the question that follows it.
    await open()
    await question.getByText('页面加载失败，需要重新载入').waitFor()
    await question.getByText('取消').tap()
    await question.waitFor({ state: 'hidden' })
    // After a no only a page asks again: the icons load at nearly every tap.
    await page.evaluate(() => void dispatchEvent(new Event('vite:preloadError')))
    await phone.toast('需要重新载入')
    expect(await question.isVisible()).toBe(false)

    // Opening a page asks once more, even though the question was declined a moment ago.
    await open()
    const reload = question.getByText('重新载入', { exact: true })
    await reload.waitFor()
    // Not earlier: a request that is just on its way would hang.
    await page.unroute(/long\.page|long-|\/long/)
    // The load event is awaited from before the tap, since it could otherwise have passed already.
    await Promise.all([page.waitForEvent('load'), reload.tap()])
    // The failed moves left the stack as it was, so the reload comes back to page 1.
    await page.getByText('第 1 页').waitFor()
    expect(await open()).toBe(true)
  })

  it('offer the new build as soon as an update has removed the code', async () => {
    // A start page that names another script than the running one is the sign of an update.
    // Together with the 404 this tells a removed file from a lost connection.
    const updated = '<script type="module" src="./assets/index-newer.js"></script>'
    await phone.page.route(appUrl(), route => route.fulfill({ contentType: 'text/html', body: updated }))
    await phone.page.route(/long\.page|long-|\/long/, route => route.fulfill({ status: 404 }))
    expect(await move(host => host.openPage('/dev/host/long'))).toBe('failed')
    await phone.page.getByText('应用已有新版本，需要重新载入').waitFor()
  })

  it('leave address and stack alone when a guard refuses a system back', async () => {
    await move(host => host.openPage('/dev/host/plain?n=2'))
    await phone.page.evaluate(() =>
      window.host.guardMoves('test', { before: ({ name }) => name !== 'navigateBack' }),
    )
    await steps()
    // The browser has already changed the entry when the app hears of a back press. Refusing it
    // therefore means putting the entry back, which the check of entry 2 below proves.
    await phone.page.goBack()
    await settle()
    expect(await steps()).toBe('')
    await expect.poll(entries).toEqual([2, '#/dev/host/plain?n=2'])
    // The same name replaces the earlier guard, and an empty one refuses nothing. The back press
    // that was refused now works.
    await phone.page.evaluate(() => window.host.guardMoves('test', {}))
    await phone.page.goBack()
    await settle()
    await expect.poll(stack).toBe('1')
    await expect.poll(entries).toEqual([1, '#/dev/host/plain?n=1'])
  })
})

describe('taps', () => {
  it('open one page at a double tap, and that page again after going back', async () => {
    const next = phone.page.getByText('下一页')
    // The second tap comes while the first move is under way and must not open another page.
    await next.dblclick()
    await settle()
    await expect.poll(stack).toBe('1 2')
    // The address was open before, and a memory of past taps must not block it now. The first call
    // is deliberately not awaited, so the second one meets it in progress: together they add one
    // page.
    await move(async host => {
      await host.goBack()
      void host.openPage('/dev/host/plain?n=2')
      return host.openPage('/dev/host/plain?n=2')
    })
    await expect.poll(stack).toBe('1 2')
  })

  it('let a page replace itself while it loads', async () => {
    // The query makes page 2 replace itself with page 3 before its own opening is over. Page 2
    // must leave no entry behind, so a single back press reaches page 1.
    await move(host => host.openPage('/dev/host/plain?n=2&then=3'))
    await settle()
    await expect.poll(stack).toBe('1 3')
    await phone.page.goBack()
    await settle()
    await expect.poll(entries).toEqual([1, '#/dev/host/plain?n=1'])
  })
})

describe('the browser', () => {
  it('closes an open popup first, then the page, and never leaves pages behind', async () => {
    await move(host => host.openPage('/dev/host/plain?n=2'))
    await phone.top.getByText('弹窗').click()
    // The popup takes this back press for itself; the stack stays at "1 2" and only the next press
    // closes page 2.
    await phone.page.goBack()
    await settle()
    expect(await phone.page.getByRole('dialog').count()).toBe(0)
    await expect.poll(stack).toBe('1 2')
    await phone.page.goBack()
    await settle()
    await expect.poll(stack).toBe('1')
    // The closed page may still have an entry ahead in the browser. Going forward must not bring
    // it back, nor leave the address pointing to it.
    await phone.page.goForward()
    await settle()
    await expect.poll(stack).toBe('1')
    await expect.poll(entries).toEqual([1, '#/dev/host/plain?n=1'])
  })

  it('leaves the app from its last page, and stays of use where nothing lies below the app', async () => {
    // A busy phone: the first tap comes before any quiet moment.
    await phone.page.addInitScript(() => (window.requestIdleCallback = () => 0))
    // An init script takes effect from the next load on, so the page is visited again after it was
    // added.
    await phone.visit(plain(1))
    await phone.page.getByText('弹窗').click()
    await phone.page.goBack()
    await phone.page.getByRole('dialog').waitFor({ state: 'detached' })
    await expect.poll(entries).toEqual([1, '#/dev/host/plain?n=1'])
    await phone.page.goBack()
    // The blank page is what lay in the history before the app, so this back press has really left
    // it.
    await phone.page.waitForURL('about:blank')

    const opened = phone.page.context().waitForEvent('page')
    // A window opened by a script has no earlier entry. The result is discarded because a window
    // object cannot be passed out of the page.
    await phone.page.evaluate(url => void window.open(url), appUrl(`/#${plain(1)}`))
    // The helpers read phone.page at each call, so from here on they act on the new window.
    phone.page = await opened
    await expect.poll(entries).toEqual([1, '#/dev/host/plain?n=1'])
    await phone.page.goBack()
    // Position 0 is the entry below the first page, without an address of its own. A back press
    // that ends there must not disable the app: the next move works, and page 1 is still beneath
    // it.
    await expect.poll(entries).toEqual([0, ''])
    expect(await move(host => host.openPage('/dev/host/plain?n=2'))).toBe(true)
    await phone.page.goBack()
    await settle()
    await expect.poll(stack).toBe('1')
    await expect.poll(entries).toEqual([1, '#/dev/host/plain?n=1'])
  })

  it('brings three pages back at a reload, each when it is returned to', async () => {
    await move(host => host.openPage('/dev/host/plain?n=2'))
    await move(host => host.openPage('/dev/host/plain?n=3'))
    await phone.page.reload()
    await phone.page.getByText('第 3 页').waitFor()
    await expect.poll(stack).toBe('1 2 3')
    // All three pages are in the stack at once, but only the one on top has been made. Pages 1 and
    // 2 have logged nothing yet.
    expect(await steps()).toBe('plain3 setup · plain3 load · plain3 mounted · plain3 show · plain3 ready')
    await phone.page.goBack()
    await phone.page.getByText('第 2 页').waitFor()
    expect(await move(host => host.goBack())).toBe(true)
    // Page 1 is made only now, as it comes into view, and shows its own number right after the
    // move.
    expect(await steps()).toContain('plain2 unload · plain1 setup · plain1 load')
    expect(await shown()).toBe('第 1 页')
    await expect.poll(entries).toEqual([1, '#/dev/host/plain?n=1'])
  })

  it('follows a back press during the start', async () => {
    const { page } = phone
    await move(host => host.openPage('/dev/host/plain?n=2'))
    await move(host => host.openPage('/dev/host/plain?n=3'))
    let release = () => {}
    const held = new Promise<void>(done => (release = done))
    // The page's code is held until release is called. That keeps the app in its starting phase
    // for as long as the test needs.
    await page.route(/plain\.page.*\.js/, async route => {
      await held
      await route.continue()
    })
    // Waiting for the full load could hang here, since the code of the page is being held back.
    await page.reload({ waitUntil: 'commit' })
    await page.locator('.page-waiting').waitFor()
    await page.evaluate(() => history.back())
    // The entry changes although no page can be drawn yet. When the code arrives, page 2 has to
    // appear, not page 3, with which the start began.
    await expect.poll(entries).toEqual([2, '#/dev/host/plain?n=2'])
    release()
    await page.getByText('第 2 页').waitFor()
    await expect.poll(stack).toBe('1 2')
    await page.goBack()
    await page.getByText('第 1 页').waitFor()
  })

  it('starts a fresh stack at a typed address, and stays where it is at one without a page', async () => {
    await move(host => host.openPage('/dev/host/plain?n=2'))
    // Changing the hash is what typing an address into the bar amounts to: the browser adds an
    // entry that no move of the app asked for.
    await phone.page.evaluate(() => void (location.hash = '#/dev/host/plain?n=7'))
    await phone.page.getByText('第 7 页').waitFor()
    await settle()
    await expect.poll(stack).toBe('7')
    // A lone percent sign cannot be decoded, so this address names no page. The app returns to the
    // entry of page 7 instead of failing.
    await phone.page.evaluate(() => void (location.hash = '#%'))
    await settle()
    await expect.poll(entries).toEqual([1, '#/dev/host/plain?n=7'])
  })

  it('steps over the pages that a web page inside a page has visited', async () => {
    await move(host => host.openPage('/dev/host/plain?n=2'))
    await phone.page.evaluate(async () => {
      // Hash changes inside a frame add entries to the history of the whole window. A single step
      // back would only move the frame from #c to #b and leave the app on page 2.
      const frame = document.createElement('iframe')
      frame.srcdoc = '<a id="a">one</a>'
      document.querySelector('.page:not([aria-hidden]) .page-scroller')!.append(frame)
      await new Promise(done => (frame.onload = done))
      for (const hash of ['#a', '#b', '#c']) {
        frame.contentWindow!.location.hash = hash
        // The pause keeps the changes apart, so that the browser does not merge them into one
        // entry.
        await new Promise(done => setTimeout(done, 50))
      }
    })
    expect(await move(host => host.goBack())).toBe(true)
    await phone.page.waitForTimeout(1000)
    await expect.poll(entries).toEqual([1, '#/dev/host/plain?n=1'])
    // Counting goes on from page 1, so the new page gets position 2 whatever the frame had added.
    expect(await move(host => host.openPage('/dev/host/plain?n=3'))).toBe(true)
    await expect.poll(entries).toEqual([2, '#/dev/host/plain?n=3'])
  })

  it.each([400, 1500])('stays in the app when it takes %i ms over a step back', async pause => {
    await move(host => host.openPage('/dev/host/plain?n=2'))
    // Delays each history step to imitate a slow browser. The original function is bound because
    // it fails when called without its history object.
    await phone.page.evaluate(ms => {
      const go = history.go.bind(history)
      history.go = steps => void setTimeout(go, ms, steps)
    }, pause)
    await move(host => host.goBack())
    // Leaves time for two delayed steps in a row, 1200 ms or 3400 ms in all. If the app lost
    // patience and stepped a second time, it would have left page 1 by then.
    await phone.page.waitForTimeout(2 * pause + 400)
    await expect.poll(entries).toEqual([1, '#/dev/host/plain?n=1'])
    await move(host => host.openPage('/dev/host/plain?n=3'))
    await expect.poll(entries).toEqual([2, '#/dev/host/plain?n=3'])
  })

  it('begins with a sound page whatever the address says', async () => {
    for (const address of [
      '/#/nowhere/at/all?x=%',
      '/#%',
      '/?launch=%7B%22a%22%3A1%7D#/dev/host/plain?n=1',
    ]) {
      // Addresses that differ only in their hash do not load a document anew. The detour makes
      // each one a real start.
      await phone.page.goto('about:blank')
      await phone.page.goto(appUrl(address))
      await phone.page.locator('.page').waitFor()
      // None of them may end on page 1, not even the last, whose hash names it.
      expect(await phone.page.locator('.page h2', { hasText: '第 1 页' }).count()).toBe(0)
    }
  })
})

it('rests in an older window once somebody signs in, and comes back there when it is asked to', async () => {
  await move(host => host.openPage('/dev/host/plain?n=2'))
  // A page of the same context shares the storage with the first window, which is how the two can
  // learn of each other.
  const newer = await phone.page.context().newPage()
  await newer.goto(appUrl('/#/qv-base/pages/login/accLogin'))
  await newer.getByPlaceholder('请输入账号').fill('13800000001')
  await newer.getByPlaceholder('请输入密码').fill('Abc12345')
  await newer.getByText('我已阅读并同意').click()
  // Merely opening a second window changes nothing; the first one rests only after the sign-in.
  expect(await stack()).toBe('1 2')
  await newer.getByRole('button', { name: '登录', exact: true }).click()
  // Taking over here has to bring back both pages and put the newer window to rest in turn.
  await phone.page.getByText('在这里继续使用').click()
  await phone.page.getByText('第 2 页').waitFor()
  await expect.poll(stack).toBe('1 2')
  await newer.getByText('应用已在另一个窗口打开').waitFor()
})

it('never stays white: without storage, and without its code', async () => {
  const { page } = phone
  // Reading the property already throws, as in a browser that denies storage, so code that only
  // guards the calls on it would still break.
  await page.addInitScript(() =>
    Object.defineProperty(window, 'localStorage', {
      get() {
        throw new DOMException('denied', 'SecurityError')
      },
    }),
  )
  await page.reload()
  await page.getByText('应用无法启动').waitFor()
  // The failed start must have reported an error. Taking it out keeps the check after the test
  // from failing on it.
  expect(phone.errors.splice(0)).not.toEqual([])
  // Without the entry script nothing of the app runs, so the message has to come from the document
  // that was delivered.
  await page.route(/index-.*\.js/, route => route.abort())
  await page.reload()
  await page.getByText('网络不可用').waitFor()
})

/**
 * Holds the characters that mean something in an address, quotes, a space, Chinese text and one
 * character beyond 16 bits. Decoding once too often or too rarely would change it.
 */
const text = '100% & a=b #1 + "中文"/?\u{1F600}'

it('keeps every character of a query through address bar and reload', async () => {
  // Reads the value from the top page in two ways, as plain text and inside a JSON list, because
  // the two are encoded differently.
  const read = () =>
    phone.page.evaluate(() => {
      const { query } = window.host.pageStack().at(-1)!
      return [window.host.queryText(query, 'text'), window.host.queryJson(query, 'list')]
    })
  const url = await phone.page.evaluate(
    value => window.host.pageUrl('/dev/host/plain', { n: 2, text: value, list: [value] }),
    text,
  )
  await phone.page.evaluate(to => window.host.openPage(to), url)
  expect(await read()).toEqual([text, [text]])
  await phone.page.reload()
  await phone.page.getByText('第 2 页').waitFor()
  expect(await read()).toEqual([text, [text]])
  const address = phone.page.url()
  // Going there from a blank page tests the address alone, as if it had been copied into a new
  // window.
  await phone.page.goto('about:blank')
  await phone.page.goto(address)
  await phone.page.getByText('第 2 页').waitFor()
  expect(await read()).toEqual([text, [text]])
})

describe('a page', () => {
  // Every open page has a scroller of its own in the document, so it is picked by the route.
  const scroller = () => phone.page.locator('[data-route="dev/host/long"] .page-scroller')
  const scrollTop = () => scroller().evaluate(area => area.scrollTop)

  it('keeps its state and its place under another page', async () => {
    await phone.page.getByPlaceholder('会保留的内容').fill('谢谢')
    await move(host => host.openPage('/dev/host/long'))
    await scroller().evaluate(area => (area.scrollTop = 700))
    await move(host => host.openPage('/dev/host/plain?n=3'))
    await settle()
    // Covered pages stay in the document but are hidden from assistive technology and not
    // rendered. The one on top has no such attribute, hence the null.
    expect(
      await phone.page
        .locator('.page')
        .evaluateAll(pages =>
          pages.map(page => [
            page.ariaHidden,
            page.querySelector('.page-scroller')!.checkVisibility({ contentVisibilityAuto: true }),
          ]),
        ),
    ).toEqual([
      ['true', false],
      ['true', false],
      [null, true],
    ])
    await move(host => host.goBack())
    // The place was set before another page covered this one, and not rendering it must not reset
    // the scroll position.
    expect(await scrollTop()).toBe(700)
    await move(host => host.goBack())
    expect(await phone.page.getByPlaceholder('会保留的内容').inputValue()).toBe('谢谢')
  })

  it('reports its end once for each length, and refreshes when it is pulled', async () => {
    await move(host => host.openPage('/dev/host/long'))
    await settle()
    const toEnd = () =>
      scroller().evaluate(async area => {
        area.scrollTop = area.scrollHeight
        // The scroll event comes with the next frame, the new rows with the one after it.
        for (let frame = 0; frame < 3; frame++) await new Promise(requestAnimationFrame)
      })
    // Four times at the end but three reports: the last time the list has not grown since the
    // report before, and the same length is not reported twice.
    for (let n = 0; n < 4; n++) await toEnd()
    expect(await phone.page.evaluate(() => window.host.reachedBottom)).toBe(3)

    // The pull must begin with the list at its top; further down the same gesture would just
    // scroll.
    await scroller().evaluate(area => (area.scrollTop = 0))
    // Real touch input is sent through the browser's debugging protocol. The finger goes from 120
    // to 330 in small steps, 210 pixels down, and the end of a touch must list no points.
    const input = await phone.page.context().newCDPSession(phone.page)
    const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', y?: number) =>
      input.send('Input.dispatchTouchEvent', { type, touchPoints: y === undefined ? [] : [{ x: 180, y }] })
    await touch('touchStart', 120)
    for (let y = 130; y <= 330; y += 20) await touch('touchMove', y)
    await touch('touchEnd')
    await phone.page.waitForFunction(() => window.host.refreshed === 1)
  })

  it('says so when it cannot be made, and can be tried again', async () => {
    await move(host => host.openPage('/dev/host/broken'))
    await phone.page.getByText('重新加载').click()
    await phone.page.getByText('第二次就好了').waitFor()
    // The error is expected. It is taken out of the list so that the check after the test finds it
    // empty.
    expect(phone.errors.splice(0).join()).toContain('This page always fails at first.')
  })
})
