/*
 * Checks which mask is visible while tasks overlap and pages come and go. Each test holds a task
 * open through its captured `end`, changes the page stack, and reads the text of the mask, which
 * is undefined when none is drawn.
 */
import { afterEach, expect, it } from 'vitest'
import { masked } from './masked'
import { makePage, stack } from './pages/stack'

const view = () => document.querySelector('.phone-mask')?.textContent
afterEach(() => void stack.splice(0))

it('covers the page until its own task ends, and leaves the next page alone', async () => {
  stack.push(makePage('/a'))
  let end = () => {}
  const first = masked('查询中', () => new Promise<void>(done => (end = done)))
  const failing = masked('保存中', () => Promise.reject(new Error('offline')))
  expect(view()).toBe('保存中')
  await expect(failing).rejects.toThrow('offline')
  expect(view()).toBe('查询中')
  stack.push(makePage('/b'))
  // The redraw after a page change is a Vue watcher that runs in a microtask, so the old mask is
  // still there until this await.
  await Promise.resolve()
  expect(view()).toBeUndefined()
  end()
  await first
  expect(view()).toBeUndefined()
})

it('covers the next page as well when all pages are about to close', async () => {
  stack.push(makePage('/a'), makePage('/b'))
  let end = () => {}
  const closing = masked('', () => new Promise<void>(done => (end = done)), { everywhere: true })
  stack.pop()
  await Promise.resolve()
  expect(view()).toBe('')
  end()
  await closing
  expect(view()).toBeUndefined()
})
