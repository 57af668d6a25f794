/*
 * Checks that the hit panel goes back to its first category when it is given another recording.
 */
import { h, reactive } from 'vue'
import { expect, it, onTestFinished } from 'vitest'
import { useBackend } from '@/qv-base/testing/backend'
import { mount } from '@/qv-base/testing/mount'
import Hit from './Hit.vue'

it('starts the next recording at its first category', async () => {
  // Two categories per recording, with the recording in the heading: 甲2 is category 2 of the first
  // one.
  const results = (of: string) => ({
    data: [1, 2].map(modelCategory => ({
      modelCategory,
      modelId: String(modelCategory),
      child: [{ name: `${of}${modelCategory}`, child: [] }],
    })),
  })
  const backend = useBackend()
  const path = 'GET /vorane-audio/app/audio/nlp-result'
  backend.answers[`${path}/1`] = results('甲')
  backend.answers[`${path}/2`] = results('乙')
  const info = reactive({ id: '1' })
  onTestFinished(backend.end)
  const { root, tap } = mount(() => h(Hit, { visible: true, info: { ...info } }))
  const shown = () => root.querySelector('h3')?.textContent
  await expect.poll(shown, { message: backend.paths().join() }).toBe('甲1')
  await tap('需求挖掘')
  await expect.poll(shown).toBe('甲2')
  info.id = '2'
  // Polls for any heading of the second recording, then compares exactly: a panel that stayed on
  // category 2 would stop here with 乙2 and fail below.
  await expect.poll(shown).toMatch('乙')
  expect(shown()).toBe('乙1')
})
