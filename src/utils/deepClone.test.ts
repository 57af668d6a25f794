import { expect, it } from 'vitest'
import { deepClone } from './deepClone'

it('shares nothing that can be changed, and survives a record that holds itself', () => {
  class Tag {
    words = ['学区']
  }
  const source = { tag: new Tag(), days: [new Date(5)], seen: new Set([{ id: 1 }]), self: {} as unknown }
  source.self = source
  const copy = deepClone(source)
  expect(copy.self).toBe(copy)
  expect(copy.tag).toBeInstanceOf(Tag)
  copy.tag.words.push('地铁')
  copy.days[0].setTime(9)
  for (const one of copy.seen) one.id = 2
  expect([source.tag.words, source.days[0].getTime(), [...source.seen]]).toEqual([['学区'], 5, [{ id: 1 }]])
})

it('shares what has no parts to copy', () => {
  const [bytes, answer] = [new ArrayBuffer(2), Promise.resolve()]
  const copy = deepClone({ bytes, answer })
  expect([copy.bytes === bytes, copy.answer === answer]).toEqual([true, true])
})
