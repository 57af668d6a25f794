/*
 * Mounts the whole control board against a fake backend and works it by clicking. One test holds
 * back the answer to a start and opens the next salesperson's dialog meanwhile; the other ends a
 * reception where two people share a name. The permission check and the system configuration are
 * mocked for both, and Vitest hoists `vi.mock` above the imports, so the board already loads with
 * the mocks.
 */
import { expect, it, onTestFinished, vi } from 'vitest'
import { useBackend } from '@/qv-base/testing/backend'
import { mount } from '@/qv-base/testing/mount'
import { setCardPermission } from '@/utils/cardPermission'
import Board from './index.page.vue'

vi.mock('../hasCardPermission', () => ({ hasCardPermission: async () => true }))
vi.mock('@/api/virtualVisit', async original => ({
  ...(await original<object>()),
  getSysConfig: async () => ({ data: { visitSource: 2 } }),
}))

it('goes on to the next salesperson while the server still starts the reception before', async () => {
  vi.useFakeTimers()
  // Replaced by the resolver of the pending start, so the test decides when the server answers.
  let answer = (_: object) => {}
  const staff = ['陆遥', '唐澈'].map((saleName, at) => ({
    id: `${at}`,
    saleId: `${at}`,
    saleName,
    status: 2,
  }))
  const backend = useBackend({
    'GET /ai-voice/app/visit/manager/consultant/status': { data: { free: { 一组: staff } } },
    'POST /ai-voice/app/visit/manager/start': () => new Promise(resolve => (answer = resolve)),
  })
  setCardPermission(['*'])
  onTestFinished(() => {
    backend.end()
    vi.useRealTimers()
  })
  const { root } = mount(Board)
  // A closing panel stays in the document during its leave transition; skipping it keeps the
  // previous salesperson's dialog from being found.
  const dialog = () => root.querySelector<HTMLElement>('.panel:not(.panel-leave-active)')
  const start = (within: Element | null) =>
    [...within!.querySelectorAll('button')].find(button => button.textContent!.trim() === '开始接待')!
  await vi.waitFor(() => expect(root.querySelectorAll('.saler-cell')).toHaveLength(2))

  start(root.querySelectorAll('.saler-cell')[0]).click()
  // `start` throws as long as there is no dialog, and `waitFor` tries again until the click
  // succeeds.
  await vi.waitFor(() => start(dialog()).click())
  await vi.waitFor(() => expect(backend.paths()).toContain('POST /ai-voice/app/visit/manager/start'))
  root.querySelector<HTMLElement>('.mask')!.click()
  start(root.querySelectorAll('.saler-cell')[1]).click()
  await vi.waitFor(() => expect(dialog()!.textContent).toContain('唐澈'))
  // The pending start belongs to 陆遥, so it must not make the button for 唐澈 busy.
  expect(start(dialog()).getAttribute('aria-busy')).not.toBe('true')
  answer({ code: '400', msg: '工牌离线' })
  await vi.waitFor(() => expect(backend.toasts).toEqual(['工牌离线']))
  // Leaves time for the one-second wait of the first start to run out; its end must not close the
  // dialog that now shows 唐澈.
  await vi.advanceTimersByTimeAsync(1000)
  expect(dialog()?.textContent).toContain('唐澈')
})

it('tells two receiving salespeople of one name apart, also when one of them is ended', async () => {
  const staff = ['1', '2'].map(id => ({ id, saleId: id, saleName: '陆遥', status: 1 }))
  // Each team holds one of the two by `saleId`; as the names are equal, only the id can lead to
  // the right team.
  const teams = ['一组', '二组'].map((teamName, at) => ({
    teamName,
    userInfoList: [{ userId: staff[at].saleId, userName: '陆遥' }],
  }))
  const backend = useBackend({
    'GET /ai-voice/app/visit/manager/consultant/status': { data: { inReception: staff } },
    'GET /ai-voice/organization/user/team/list': { data: teams },
  })
  onTestFinished(() => backend.end())
  const { root, tap } = mount(Board)
  const names = () => [...root.querySelectorAll('.saler-cell .name')].map(({ textContent }) => textContent)
  await vi.waitFor(() =>
    expect(names()).toEqual([expect.stringContaining('一组'), expect.stringContaining('二组')]),
  )
  await tap('结束接待', 1)
  await vi.waitFor(() => expect(root.textContent).toContain('【陆遥 二组】'))
})
