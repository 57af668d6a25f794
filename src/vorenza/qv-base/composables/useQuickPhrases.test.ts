import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { useBackend, type SentRequest } from '@/qv-base/testing/backend'
import { useQuickPhrases } from './useQuickPhrases'

// A message from the server is shown as it is; an empty one gives way to the general text for the
// failed action.
it.each([
  ['快捷用语最多50条', '快捷用语最多50条'],
  ['', '新增快捷用语失败'],
])('says why a phrase was not saved: %j', async (msg, said) => {
  const refuse = () => ({ code: '400', msg })
  const backend = useBackend(
    new Proxy({}, { get: (_, request) => (String(request).endsWith('/add') ? refuse : undefined) }),
  )
  const { add } = useQuickPhrases()
  expect(await add('周末有空吗')).toBe(false)
  expect(backend.toasts.at(-1)).toBe(said)
  backend.end()
})

it('keeps what was added and removed while a new order was being saved', async () => {
  const stored = ['1', '2', '3'].map(id => ({ id, content: id }))
  let sorted = (_: object) => {}
  const answers: Record<string, unknown> = {
    list: { data: stored },
    add: { data: { id: '4', content: '4' } },
    sort: () => new Promise<object>(done => (sorted = done)),
  }
  const backend = useBackend(
    new Proxy({}, { get: (_, request) => answers[String(request).split('/').at(-1)!] ?? {} }),
  )
  let reported = ''
  const phrases = useQuickPhrases(saved => (reported = saved.map(({ id }) => id).join()))
  await phrases.load()
  // The working copy becomes 3,1,2. While that order is on its way, 1 is removed and 4 added, so
  // the saved list is 2,3,4 when the answer comes. Sorting it by the sent order puts 3 before 2,
  // and 4, which that order lacks, goes last.
  phrases.reorder({ fromIndex: 2, toIndex: 0 })
  const saving = phrases.saveOrder()
  await phrases.remove(stored[0])
  await phrases.add('4')
  sorted({})
  expect(await saving).toBe(true)
  expect(reported).toBe('3,2,4')
  backend.end()
})

it('keeps what was added while the list was being loaded again', async () => {
  let stored = [{ id: '1', content: '1' }]
  let answer = () => {}
  const answers: Record<string, unknown> = {
    list: () => {
      // The list is taken when the request is made, so the first answer lacks the phrase added
      // meanwhile.
      const data = stored
      return new Promise<object>(done => (answer = () => done({ data })))
    },
    add: { data: { id: '2', content: '2' } },
  }
  const backend = useBackend(
    new Proxy({}, { get: (_, request) => answers[String(request).split('/').at(-1)!] ?? {} }),
  )
  const phrases = useQuickPhrases()
  const loaded = phrases.load()
  await phrases.add('2')
  answer()
  // This still runs before `load` resumes, because promise continuations wait for the current
  // code. `load` then sees that a change was counted and asks again, and gets the longer list.
  answers.list = { data: (stored = [...stored, { id: '2', content: '2' }]) }
  await loaded
  expect(phrases.items.value).toEqual(stored)
  backend.end()
})

it('adds a phrase once although its answer was lost', async () => {
  const stored: object[] = []
  let sent = 0
  const answers: Record<string, () => object> = {
    list: () => ({ data: [...stored] }),
    add() {
      sent++
      // The phrase is stored before the error is returned, so the server has it although the
      // caller sees a failure. A blind second send would raise `sent` to 2.
      stored.push({ id: '1', content: '周末有空吗' })
      return new Error('request:fail')
    },
  }
  const backend = useBackend(
    new Proxy({}, { get: (_, request) => answers[String(request).split('/').at(-1)!] ?? {} }),
  )
  const phrases = useQuickPhrases()
  await phrases.load()
  expect(await phrases.add('周末有空吗')).toBe(true)
  expect([sent, phrases.items.value]).toEqual([1, stored])
  backend.end()
})

it('stores the newest text of a phrase that is edited again while the change before is being saved', async () => {
  const arrivals: (() => void)[] = []
  let stored = ''
  const update = ({ data }: SentRequest) =>
    new Promise<object>(done => arrivals.push(() => (done({}), (stored = data.content))))
  const backend = useBackend(
    new Proxy({}, { get: (_, request) => (String(request).endsWith('/update') ? update : undefined) }),
  )
  const phrases = useQuickPhrases()
  const phrase = { id: '1', content: '甲' }
  const saves = [phrases.update(phrase, '乙'), phrases.update(phrase, '丙')]
  // The newest request arrives first.
  for (let sent = 0; sent < saves.length; sent++) {
    await vi.waitFor(() => expect(arrivals.length).toBeGreaterThan(0))
    // The pause gives a second request time to arrive if both were sent at once. `pop` would then
    // answer 丙 first and 乙 would overwrite it. As updates are chained, just one waits in each
    // round, and 丙 is stored last.
    await new Promise(done => setTimeout(done))
    arrivals.pop()!()
  }
  await Promise.all(saves)
  expect(stored).toBe('丙')
  backend.end()
})

describe('an order', () => {
  let sorts: { ids: string[]; answer: (response: object) => void }[]
  let backend: ReturnType<typeof useBackend>
  let phrases: ReturnType<typeof useQuickPhrases>
  let answers: Record<string, unknown>
  const stored = { data: ['1', '2', '3'].map(id => ({ id, content: id })) }
  const order = () => phrases.items.value.map(({ id }) => id).join('')
  const sent = () => sorts.map(({ ids }) => ids.join(''))

  beforeEach(async () => {
    sorts = []
    answers = {
      list: stored,
      // Each sort request stays open with its own ids and answer, so a test can settle them one at
      // a time.
      sort: ({ data: { ids } }: SentRequest) =>
        new Promise<object>(answer => void sorts.push({ ids, answer })),
    }
    backend = useBackend(
      new Proxy({}, { get: (_, request) => answers[String(request).split('/').at(-1)!] ?? {} }),
    )
    phrases = useQuickPhrases()
    await phrases.load()
  })
  afterEach(() => backend.end())

  it('is sent after the one before it, and stays when that one fails', async () => {
    phrases.reorder({ fromIndex: 2, toIndex: 0 })
    const first = phrases.saveOrder()
    // The same move turns 312 into 231. The second order waits in the chain, which is why only 312
    // has been sent so far.
    phrases.reorder({ fromIndex: 2, toIndex: 0 })
    const second = phrases.saveOrder()
    await vi.waitFor(() => expect(sent()).toEqual(['312']))
    // A newer order exists, so this failure does not reload the list. A reload would put the
    // working copy back to 123.
    sorts[0].answer({ code: '500' })
    await vi.waitFor(() => expect(sent()).toEqual(['312', '231']))
    sorts[1].answer({})
    expect([await first, await second, order()]).toEqual([false, true, '231'])
  })

  it('is sent as it was dragged while the list loaded again after a failure', async () => {
    let second: Promise<boolean> | undefined
    // The failed order is the newest at that moment, so `load` runs, and this drag happens inside
    // its request. `load` then resets the working copy to 123, but `saveOrder` has already noted
    // 231 and sends that.
    answers.list = () => {
      phrases.reorder({ fromIndex: 2, toIndex: 0 })
      second = phrases.saveOrder()
      return stored
    }
    phrases.reorder({ fromIndex: 2, toIndex: 0 })
    void phrases.saveOrder()
    await vi.waitFor(() => expect(sent()).toEqual(['312']))
    sorts[0].answer({ code: '500' })
    await vi.waitFor(() => expect(sent()).toEqual(['312', '231']))
    sorts[1].answer({})
    expect([await second, order()]).toEqual([true, '231'])
  })

  it('stays when it is dragged in the reopened popup while the one before it is being saved', async () => {
    phrases.reorder({ fromIndex: 2, toIndex: 0 })
    const saving = phrases.saveOrder()
    await vi.waitFor(() => expect(sent()).toEqual(['312']))
    phrases.discardOrder()
    // Discarding brings back 123, and this drag makes it 213. The answer then sets the saved list
    // to 312, while the dragged copy stays and still counts as changed.
    phrases.reorder({ fromIndex: 0, toIndex: 1 })
    sorts[0].answer({})
    await saving
    expect([order(), phrases.isOrderChanged.value]).toEqual(['213', true])
  })
})
