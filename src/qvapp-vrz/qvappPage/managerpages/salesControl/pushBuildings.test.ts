/*
 * Runs the building page against mocked answers to check what a save sends. A colleague's push
 * must survive whether it came before or after managing began, and saving without a change must
 * send nothing.
 */
import { expect, it, onTestFinished, vi } from 'vitest'
import { standIn } from '@/platform/phone'
import { mount } from '@/qv-base/testing/mount'
import { answerWith } from '@/qvapp-vrz/testing/answerWith'
import HouseManagement from './index.page.vue'

it.each([
  ['before', 'the choice began', true],
  ['after', 'it began', false],
])('keeps the building that a colleague has pushed %s %s', async (_, __, isEarly) => {
  // Says yes to the confirmation, without which the save would not be sent.
  onTestFinished(standIn('dialogs', { ask: async () => true }))
  // Plays the server's records. The answer hands out copies, so marks set on the page do not reach
  // them.
  const stored = ['1', '2', '3'].map(id => ({ buildId: id, buildName: `${id}号楼`, pushed: 0 }))
  const sent = answerWith({
    '/builds': () => [{ name: '一期', builds: stored.map(build => ({ ...build })) }],
  })
  const { root, tap } = mount(HouseManagement)
  const colleaguePushes = () => (stored[1].pushed = 1)
  await vi.waitFor(() => expect(root.textContent).toContain('1号楼'))

  if (isEarly) colleaguePushes()
  await tap('管理推盘')
  await vi.waitFor(() => expect(root.textContent).toContain('退出管理'))
  await tap('1号楼')
  if (!isEarly) colleaguePushes()
  await tap('推盘')
  // Building 1 comes from the own tap and building 2 from the colleague.
  await vi.waitFor(() => expect(sent('/build/push')).toMatchObject([{ buildIds: ['1', '2'] }]))
})

it('sends nothing when nothing was changed', async () => {
  const sent = answerWith({ '/builds': [{ builds: [{ buildId: '1', buildName: '1号楼', pushed: 1 }] }] })
  const { root, tap } = mount(HouseManagement)
  await tap('管理推盘')
  await tap('推盘')
  // Managing has ended by then, so a push would already have been sent.
  await vi.waitFor(() => expect(root.textContent).not.toContain('退出管理'))
  expect(sent('/build/push')).toEqual([])
})
