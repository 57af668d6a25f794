import { expect, it, onTestFinished } from 'vitest'
import { events } from '@/platform/events'
import { mountSetup } from '@/qv-base/testing/mount'
import { answerWith, failsWith } from '@/qvapp-vrz/testing/answerWith'
import { subAppRefreshEvents } from '@/vorenza/qv-base/utils/refreshEvents'
import { useContentRefs } from './useContentRefs'

it.each([
  ['answer', [['1'], ['2']]],
  ['request', [['1'], ['1', '2']]],
])('after a lost %s adds only what the card still lacks', async (lost, added) => {
  const articles = [{ id: 'older' }]
  let isLost = true
  const sent = answerWith({
    '/get-card': () => ({ articles: [...articles] }),
    '/add/ref': ({ addCmeId }: { addCmeId: string[] }) => {
      if (!isLost || lost === 'answer') articles.push(...addCmeId.map(id => ({ id: `card-${id}` })))
      if (isLost) throw { code: '-88' }
    },
  })
  const { add, toggle } = mountSetup(() => useContentRefs('article'), '?articleNum=1').result
  toggle('1')
  expect(await add()).toBe(false)
  isLost = false
  toggle('2')
  expect(await add()).toBe(true)
  expect(sent('/add/ref').map(({ addCmeId }) => addCmeId)).toEqual(added)
})

it('has the settings page look again after a lost answer, as the user may go back to it', async () => {
  answerWith({ '/add/ref': failsWith('-88') })
  let refreshes = 0
  onTestFinished(events.on(subAppRefreshEvents.template, () => refreshes++))
  const { add, toggle } = mountSetup(() => useContentRefs('article'), '?articleNum=1').result
  toggle('1')
  expect([await add(), refreshes]).toEqual([false, 1])
})
