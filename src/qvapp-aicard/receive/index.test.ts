/*
 * Checks when the reception console sends its first requests, depending on whether the needed
 * right is stored on the device, freshly granted or withdrawn. The permission answer is held back,
 * so the requests sent before and after it can be counted separately.
 */
import { afterEach, expect, it, vi } from 'vitest'
import { useBackend } from '@/qv-base/testing/backend'
import { mount } from '@/qv-base/testing/mount'
import { setToken } from '@/qv-base/utils/store'
import { setCardPermission } from '@/utils/cardPermission'
import ReceptionConsole from './index.page.vue'

const right = 'app:av:visit:start-echo'
const visit = '/ai-voice/app/virtually/visit'
const sent = [`GET ${visit}/status`, `GET ${visit}/running`]
let backend: ReturnType<typeof useBackend>
afterEach(() => backend.end())

it.each([
  ['stored', [right], [right], 1, '林晓', [1, 1]],
  ['stored but withdrawn', [right], [], 1, '暂无开始接待控制台权限', [1, 0]],
  ['new', [], [right], 0, '林晓', [1, 1]],
])(
  'asks once, and as early as it may, when the right is %s',
  async (name, stored, codes, early, text, all) => {
    // Counts in the order of `sent`: [1, 0] means one status request and none for the running
    // reception.
    const times = () => sent.map(request => backend.paths().filter(path => path === request).length)
    // Replaced once the permission request arrives; calling it then delivers the codes.
    let grant = () => {}
    backend = useBackend({
      'GET /ai-voice/permission': () => new Promise(done => (grant = () => done({ data: codes }))),
      [sent[0]]: { data: { type: 'open_audio' } },
      [sent[1]]: { data: { id: '8', customerInfo: { name: '林晓' } } },
      // Comes after the request for the running reception.
      'GET /vorane-audio/app/virtually/visit/virtually-visit-detail:range-of': () =>
        vi.waitFor(() => expect(times()[1]).toBe(1)).then(() => ({})),
    })
    // Otherwise this case could take a response that the one before has left unused.
    setToken(name)
    setCardPermission(stored)
    const { root } = mount(ReceptionConsole)
    // Read right after mounting, with the permission answer still open: a stored right already
    // lets the status request go, but the running reception is not asked for yet.
    expect(times()).toEqual([early, 0])
    grant()
    await expect.poll(() => root.textContent).toContain(text)
    // Still one status request after the grant, so the early one was not repeated; a withdrawn
    // right stops the second request altogether.
    expect(times()).toEqual(all)
  },
)
