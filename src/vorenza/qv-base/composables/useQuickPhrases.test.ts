import { expect, it } from 'vitest'
import { useBackend } from '@/qv-base/testing/backend'
import { useQuickPhrases } from './useQuickPhrases'

it.each([
  ['快捷用语最多50条', '快捷用语最多50条'],
  ['', '新增快捷用语失败'],
])('says why a phrase was not saved: %j', async (msg, said) => {
  const refuse = () => ({ code: '400', msg })
  const backend = useBackend(
    new Proxy({}, { get: (_, request) => (String(request).endsWith('/add') ? refuse : undefined) }),
  )
  const { add } = useQuickPhrases()
  expect(await add('周末有空吗')).toBe(false)
  expect(backend.toasts.at(-1)).toBe(said)
  backend.end()
})
