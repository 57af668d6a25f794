/*
 * Drives `useGoodNews` through page shows while the unread list changes, and reads the offered
 * poster from its address.
 */
import { expect, it } from 'vitest'
import { hidePage, showPage } from '@/platform/pages/stack'
import { mountSetup } from '@/qv-base/testing/mount'
import { answerWith } from '@/qvapp-vrz/testing/answerWith'
import { useGoodNews } from './useGoodNews'

it('offers the next poster only when the open one is closed', async () => {
  const unread = [{ sendId: '1' }, { sendId: '2' }]
  answerWith({ '/good-news-list': () => [...unread] })
  const { page, result: news } = mountSetup(useGoodNews)
  const comeBack = async () => {
    hidePage(page)
    showPage(page)
    await new Promise(done => setTimeout(done))
    // The address ends in `?sendId=2`, so the part after `=` is the id.
    return news.imageUrl.value.split('=')[1]
  }
  expect(await comeBack()).toBe('2')
  await news.getGoodNewsSuccess()
  // Only '1' is left unread, yet the open poster must stay '2' until it is closed.
  unread.pop()
  expect(await comeBack()).toBe('2')
  news.showGoodNews.value = false
  expect(await comeBack()).toBe('1')
})
