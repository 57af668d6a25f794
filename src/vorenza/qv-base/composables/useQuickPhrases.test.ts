import { expect, it } from 'vitest'
import { useBackend } from '@/qv-base/testing/backend'
import { useQuickPhrases } from './useQuickPhrases'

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
  answers.list = { data: (stored = [...stored, { id: '2', content: '2' }]) }
  await loaded
  expect(phrases.items.value).toEqual(stored)
  backend.end()
})

it('adds a phrase once when its answer was lost and the list has been loaded since', async () => {
  const stored: object[] = []
  let sent = 0
  const answers: Record<string, () => object> = {
    list: () => ({ data: [...stored] }),
    add() {
      sent++
      stored.push({ id: '1', content: '周末有空吗' })
      return new Error('request:fail')
    },
  }
  const backend = useBackend(
    new Proxy({}, { get: (_, request) => answers[String(request).split('/').at(-1)!] ?? {} }),
  )
  const phrases = useQuickPhrases()
  expect(await phrases.add('周末有空吗')).toBe(false)
  await phrases.load()
  expect(await phrases.add('周末有空吗')).toBe(true)
  expect([sent, phrases.items.value]).toEqual([1, stored])
  backend.end()
})
