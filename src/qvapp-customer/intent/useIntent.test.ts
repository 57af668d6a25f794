import { expect, it } from 'vitest'
import { useBackend } from '@/qv-base/testing/backend'
import { useIntent } from './useIntent'

it('leaves a new judgement open when the levels for a change by hand arrive late', async () => {
  let answer: (levels: { data: unknown }) => void = () => {}
  const backend = useBackend({
    'GET /customer/field/cfg/get-intent-level-items': () => new Promise(resolve => (answer = resolve)),
  })
  const intent = useIntent()
  const edit = intent.openAction('edit')
  await intent.openAction('rejudge')
  intent.action.value.reason = '客户刚来电'
  answer({ data: [{ value: 'a', status: 1 }] })
  await edit
  expect(intent.action.value).toMatchObject({ mode: 'rejudge', reason: '客户刚来电', visible: true })
  backend.end()
})
