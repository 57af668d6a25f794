/*
 * Mounts the whole sales control page with canned answers and works its filters by tapping. The
 * tests check when the filters may be opened and which conditions reach the house request
 * afterwards.
 */
import { expect, it, vi } from 'vitest'
import { mount } from '@/qv-base/testing/mount'
import { answerWith } from '@/qvapp-vrz/testing/answerWith'
import ViewManager from './viewManager.page.vue'

it('opens no filter before the options are there, which would replace what was chosen', async () => {
  let respond = () => {}
  const sent = answerWith({
    '/estate-stage': () => new Promise<string[]>(done => (respond = () => done(['一期']))),
  })
  const { root } = mount(ViewManager, {}, '?kind=KIND_RESIDENCE')

  const price = () => [...root.querySelectorAll('button')].find(one => one.textContent!.trim() === '价格')!
  // The building request shows that the page is already loading its options, while the stage
  // answer is still held back.
  await vi.waitFor(() => expect(sent('/estate-build')).toHaveLength(1))
  expect(price().disabled).toBe(true)
  respond()
  await vi.waitFor(() => expect(price().disabled).toBe(false))
})

// Each row holds the taps, the conditions expected in the last house request and the expected
// building.
it.each([
  [
    'leaves the opened building when another stage is chosen',
    ['分期', '二期', '确定'],
    { estateStage: ['二期'] },
    '',
  ],
  [
    'drops what was ticked without "确定"',
    ['分期', '二期', '面积', '70-90㎡', '确定'],
    { maxRealUseArea: 90 },
    '1',
  ],
])('%s', async (_, taps, params, buildId) => {
  // Building 1 belongs to the first stage and building 2 to the second, so choosing the second
  // stage rules out the opened building 1.
  const sent = answerWith({
    '/estate-stage': ['一期', '二期'],
    '/estate-build': ({ estateStage: [stage] }: { estateStage: string[] }) =>
      ['一期', '二期']
        .map((name, at) => ({ name, buildId: at + 1, buildName: `${at + 1}号楼` }))
        .filter(({ name }) => !stage || name === stage),
  })
  const { tap } = mount(ViewManager, {}, '?kind=KIND_RESIDENCE&buildId=1')
  for (const name of taps) await tap(name)
  await expect.poll(() => sent('/house-page').at(-1)).toMatchObject({ ...params, buildDto: { buildId } })
  // `toMatchObject` ignores extra fields, so the stage that was ticked but not confirmed needs a
  // check of its own.
  if (buildId) expect(sent('/house-page').at(-1)).not.toHaveProperty('estateStage')
})
