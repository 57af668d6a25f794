/*
 * Edits a stored rule through the mounted page and reads what it posts. The group holds Z, for
 * which the picker has no option; adding B must not drop it.
 */
import { expect, it, onTestFinished, vi } from 'vitest'
import { useBackend } from '@/qv-base/testing/backend'
import { mount } from '@/qv-base/testing/mount'
import RulesPage from './follow-up-rules.page.vue'

it('keeps the codes that its pickers do not know', async () => {
  const group = { visitStatus: '', intentLevel: 'A,Z', visitDuration: '' }
  const path = '/marketing/departure/follow'
  const backend = useBackend({
    [`GET ${path}/rule/config`]: { data: { hasOpen: 1, hasAutomatic: 1, ruleDetailList: [group] } },
    [`POST ${path}/save`]: {},
  })
  onTestFinished(backend.end)
  const { tap } = mount(RulesPage)
  await tap('意向等级')
  await tap('B')
  await tap('确定')
  await tap('保存')
  // Until the POST is there, find gives undefined and reading data throws, which makes waitFor try
  // again.
  const saved = await vi.waitFor(() => backend.requests.find(({ method }) => method === 'POST')!.data)
  // Sorted because only the set of codes matters, not the order in which the picker adds them.
  expect(saved.ruleDetailList[0].intentLevel.split(',').sort()).toEqual(['A', 'B', 'Z'])
})
