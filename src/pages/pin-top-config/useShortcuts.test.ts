/*
 * Checks that the shown pins follow the server through a lost answer, overlapping refreshes and
 * repeated taps. A fake backend answers by method and path, and the tests swap its answers midway.
 * `pinTwo` sets the scene for the last two tests: both pins are stored and both refreshes are held
 * open, to be released in a chosen order through `refreshes`.
 */
import { expect, it, onTestFinished, vi } from 'vitest'
import { useBackend } from '@/qv-base/testing/backend'
import { setEstateInfoSync } from '@/qv-base/utils/store'
import { useShortcuts } from './useShortcuts'

it('shows that a pin is gone although the answer to its removal was lost', async () => {
  setEstateInfoSync({ id: '1' })
  const pins = 'GET /saas/app/page-config/top-up/list'
  const pin = { id: '7', name: '看板', type: 'PAGE', path: '/a', source: 'PAGE' }
  const backend = useBackend({
    [pins]: { data: { pinTopUps: [pin] } },
    'POST /saas/app/page-config/top-up/cancel:7': new Error('lost'),
  })
  onTestFinished(backend.end)
  const { load, sections, togglePin } = useShortcuts()
  await load()
  expect(sections.value[0].shortcuts).toHaveLength(1)
  // The server has removed the pin although its answer fails, so the refresh is what can reveal
  // it.
  backend.answers[pins] = { data: { pinTopUps: [] } }
  await togglePin(sections.value[0].shortcuts[0])
  expect([backend.toasts.at(-1), sections.value]).toEqual(['网络开小差～', []])
})

/** Two quick taps, whose refreshes are both under way. */
async function pinTwo() {
  setEstateInfoSync({ id: '1' })
  // The fake server's state: the POST adds to it, and `groups` reads it anew at each call.
  const pinned = new Set<string>()
  const groups = () => {
    const shortcuts = ['a', 'b'].map(id => ({ id, name: id, topUp: pinned.has(id) }))
    return { data: [{ categoryId: '2', categoryName: '销售', shortcuts }] }
  }
  const byCategory = 'GET /saas/app-shortcut/1/group-by-category'
  const backend = useBackend({
    [byCategory]: groups,
    'POST /saas/app-shortcut/1/to-top-up': ({ data }) => {
      pinned.add(data.shortcutId)
      return {}
    },
  })
  onTestFinished(backend.end)
  const { load, tabOptions, togglePin } = useShortcuts()
  await load()
  // Index 0 is the built-in tab, so the category is at 1.
  const [first, second] = tabOptions.value[1].shortcuts!

  const refreshes: (() => void)[] = []
  backend.answers[byCategory] = () => {
    // Taken when the request arrives, not when it is released: the first refresh knows of `a`
    // alone, the second of both.
    const now = groups()
    return new Promise(done => refreshes.push(() => done(now)))
  }
  const taps = [togglePin(first)]
  await vi.waitFor(() => expect(refreshes).toHaveLength(1))
  taps.push(togglePin(second))
  await vi.waitFor(() => expect(refreshes).toHaveLength(2))
  return {
    backend,
    refreshes,
    taps,
    first,
    togglePin,
    state: () => tabOptions.value[1].shortcuts!.map(({ topUp }) => topUp),
  }
}

it('pins both of two shortcuts tapped quickly, and shows the newer state when its answer comes first', async () => {
  const { refreshes, taps, state } = await pinTwo()
  refreshes[1]()
  await taps[1]
  // The older answer comes last and still says that `b` is not pinned; it must not overwrite the
  // newer one.
  refreshes[0]()
  await taps[0]
  expect(state()).toEqual([true, true])
})

it('drops a second tap on a shortcut until its new state is shown', async () => {
  const { backend, refreshes, first, togglePin } = await pinTwo()
  // This answer is already outdated, so the first shortcut stays locked while the second refresh
  // is open.
  refreshes[0]()
  await new Promise(done => setTimeout(done))
  void togglePin(first)
  await new Promise(done => setTimeout(done))
  // One request for each of the first two taps; a third would mean that the repeated tap got
  // through.
  expect(backend.paths().filter(path => path.endsWith('to-top-up'))).toHaveLength(2)
})
