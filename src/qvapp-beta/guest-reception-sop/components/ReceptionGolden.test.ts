/*
 * Taps the endorse buttons while no endorsement is ever answered, and checks that a pending
 * request blocks only its own sentence.
 */
import { expect, it, onTestFinished } from 'vitest'
import { useBackend } from '@/qv-base/testing/backend'
import { mount } from '@/qv-base/testing/mount'
import ReceptionGolden from './ReceptionGolden.vue'

it('endorses each sentence that was tapped, and none twice, while the first request is slow', async () => {
  const backend = useBackend({
    'POST /panke/panke/new/sop/getGoldenContentByAudioId': { data: [{ id: '1' }, { id: '2' }] },
    'POST /panke/panke/new/sop/goldenContentAccept': () => new Promise(() => {}),
  })
  onTestFinished(backend.end)
  const { tap } = mount(ReceptionGolden, { audioId: '5', visitId: '9', pkType: 4 })
  // The first sentence is tapped twice and the second once, which must give exactly two requests,
  // for 1 and 2.
  for (const at of [0, 0, 1]) await tap('认可', at)
  const endorsed = () => backend.requests.filter(({ path }) => path.endsWith('Accept'))
  await expect.poll(() => endorsed().map(({ data }) => data.goldenId)).toEqual(['1', '2'])
})
