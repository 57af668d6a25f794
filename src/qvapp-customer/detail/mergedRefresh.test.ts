/*
 * Drives the merged refresh with passes that the tests end or fail by hand, so each test decides
 * what is asked while a pass is running. The list of started passes shows how many ran and with
 * which wish.
 */
import { expect, it, vi } from 'vitest'
import { mergedRefresh } from './mergedRefresh'

function refresher() {
  const passes: { selectNewVisit: boolean; end(isThrough?: boolean): void; fail(): void }[] = []
  const page = { isShown: true }
  const failed = vi.fn()
  const { refresh } = mergedRefresh({
    isShown: () => page.isShown,
    pass: ({ selectNewVisit }) =>
      new Promise((end, fail) =>
        passes.push({
          selectNewVisit,
          end: (isThrough = true) => end(isThrough),
          fail: () => fail(new Error()),
        }),
      ),
    failed,
  })
  return { passes, page, failed, refresh }
}
/**
 * A timer fires after the queued promise callbacks, so the refresh loop has reached its next pass
 * or come to rest.
 */
const turn = () => new Promise(done => setTimeout(done))

it('serves all that is asked meanwhile by one further pass, with every wish', async () => {
  const { passes, refresh } = refresher()
  void refresh()
  await turn()
  void refresh({ selectNewVisit: true })
  const last = refresh()
  expect(passes).toHaveLength(1)
  passes[0].end()
  await turn()
  expect(passes.map(pass => pass.selectNewVisit)).toEqual([false, true])
  passes[1].end()
  await last
  expect(passes).toHaveLength(2)
})

it('takes an interrupted pass up again on the next show', async () => {
  const { passes, page, refresh } = refresher()
  void refresh({ selectNewVisit: true })
  await turn()
  page.isShown = false
  passes[0].end(false)
  await turn()
  // While hidden this resolves at once and starts no pass.
  await refresh()
  expect(passes).toHaveLength(1)
  page.isShown = true
  // Asked without the wish, so a true below can only come from the interrupted pass.
  void refresh()
  await turn()
  expect(passes[1].selectNewVisit).toBe(true)
})

it('goes on after a failure', async () => {
  const { passes, failed, refresh } = refresher()
  void refresh()
  await turn()
  void refresh()
  passes[0].fail()
  await turn()
  expect(failed).toHaveBeenCalledTimes(1)
  expect(passes).toHaveLength(2)
})
