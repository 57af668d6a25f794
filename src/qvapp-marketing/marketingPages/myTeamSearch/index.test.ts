/*
 * Checks how the team search page treats its old results while a new search is running and after
 * one has failed. The answer depends on the keyword, so one test can mix a search that succeeds
 * with one that is held back or fails.
 */
import { expect, it, onTestFinished, vi } from 'vitest'
import { mount, typeInto } from '@/qv-base/testing/mount'
import { answerWith, failsWith } from '@/qvapp-vrz/testing/answerWith'
import TeamSearch from './index.page.vue'

it('drops a broker who was ticked among the old results when the new ones arrive', async () => {
  // Replaced when the second search is sent; calling it lets that search's answer arrive.
  let arrive = () => {}
  const found = (agentId: string) => ({ selfAgentSubordinates: [{ agentId, agentName: `下线${agentId}` }] })
  answerWith({
    'get-team-person-and-offline': ({ keyword }: { keyword: string }) =>
      keyword === 'a' ? found('1') : new Promise(done => (arrive = () => done(found('2')))),
  })
  onTestFinished(() => void vi.restoreAllMocks())
  const { root } = mount(TeamSearch)
  function search(keyword: string) {
    void typeInto(root.querySelector('input'), keyword)
    root.querySelector('form')!.dispatchEvent(new Event('submit'))
  }
  search('a')
  await vi.waitFor(() => expect(root.textContent).toContain('下线1'))
  search('b')
  // Search `b` is still waiting, so this ticks broker 1 among the results of `a`.
  root.querySelector<HTMLElement>('.person button')!.click()
  await vi.waitFor(() => expect(root.textContent).toContain('已选 1 个'))
  arrive()
  await vi.waitFor(() => expect(root.textContent).toContain('下线2'))
  // Broker 2 alone is listed now, so a remaining tick would count somebody who can't be seen or
  // unticked.
  expect(root.textContent).not.toContain('已选')
})

it('keeps the people that were found when the next search fails', async () => {
  answerWith({
    'get-team-person-and-offline': ({ keyword }: { keyword: string }) =>
      keyword === 'a' ? { teamPersonStats: [{ agentId: '1', agentName: '许诺' }] } : failsWith('500', '忙')(),
  })
  onTestFinished(() => void vi.restoreAllMocks())
  const { root } = mount(TeamSearch)
  for (const keyword of ['a', 'b', 'c']) {
    await typeInto(root.querySelector('input'), keyword)
    root.querySelector('form')!.dispatchEvent(new Event('submit'))
    // Keyword `a` finds the person; `b` and `c` fail. The name is checked again after `c`, when
    // two failing searches have been submitted.
    if (keyword !== 'b') await vi.waitFor(() => expect(root.textContent).toContain('许诺'))
  }
})
