import { expect, it } from 'vitest'
import { makeChannel } from './channel'

it('carries events both ways, and keeps those that come too early for their first listener', () => {
  const heard: unknown[] = []
  const [opener, opened] = makeChannel({ chosen: value => heard.push(['chosen', value]) })
  opener.emit('filters', 1)
  opener.emit('filters', 2)
  opened.emit('chosen', 'a')
  opened.once('filters', value => heard.push(['first', value]))
  opened.on('filters', value => heard.push(['then', value]))
  opener.emit('filters', 3)
  expect(heard).toEqual([
    ['chosen', 'a'],
    ['first', 1],
    ['then', 2],
    ['then', 3],
  ])
})
