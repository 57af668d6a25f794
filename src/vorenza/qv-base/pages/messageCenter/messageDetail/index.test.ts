/*
 * Searches the messages, opens a poster from the results and goes back once. Search and poster are
 * layers stacked on one page, so going back must close only the upper one, and the tab bar must
 * never be hidden on the way.
 */
import { expect, it, vi } from 'vitest'
import { useTabBar } from '@/platform/pages'
import { takesBack } from '@/platform/pages/stack'
import { mount, typeInto } from '@/qv-base/testing/mount'
import { answerWith } from '@/qvapp-vrz/testing/answerWith'
import { saveAuthConfig } from '../../../utils/storage'
import Messages from './index.page.vue'

vi.mock('../../../utils/downloadImage', () => ({ downloadImage: async () => 'poster.png' }))

it('leaves the tab bar alone while searching, and goes back from a poster to the results', async () => {
  const bar = { has: () => true, switchTo: vi.fn(), show: vi.fn(), hide: vi.fn() }
  useTabBar(bar)
  const tabs = [{ name: '全部', value: '0-0' }]
  // The tab's value `0-0` is also the key under which its message triggers are listed.
  saveAuthConfig({ user: {}, msgTabs: { system: tabs }, msgPageType: { '0-0': [4007] } } as any)
  // With trigger 4007 and no `appJumpUrl`, `messageAction` answers "poster".
  const message = { sendId: '1', sendTitle: '签约喜报', sendTrigger: 4007 }
  answerWith({ '/msg-center': { data: [message], totalPages: 1 } })
  const { page, root, tap } = mount(Messages, {}, '?type=system')
  // Dialogs that are still animating out are skipped, so the list holds just the layers that
  // remain open.
  const layers = () =>
    [...root.querySelectorAll('[role=dialog]:not(.panel-leave-active)')].map(one =>
      one.getAttribute('aria-label'),
    )

  await tap('搜索')
  await typeInto(root.querySelector('input'), '喜报')
  root.querySelector('form')!.requestSubmit()
  await expect.poll(() => root.querySelector('[role=dialog]')!.textContent).toContain('签约喜报')
  await tap('签约喜报', -1)
  await expect.poll(layers).toEqual(['搜索', '喜报'])
  expect(takesBack(page)).toBe(true)
  await expect.poll(layers).toEqual(['搜索'])
  expect(bar.hide).not.toHaveBeenCalled()
})
