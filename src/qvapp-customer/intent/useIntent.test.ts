/*
 * Runs useIntent against a fake backend in two awkward situations: an answer that arrives after
 * the user has moved on, and a refresh that fails after a good load.
 */
import { expect, it } from 'vitest'
import { useBackend } from '@/qv-base/testing/backend'
import { useIntent } from './useIntent'

it('leaves a new judgement open when the levels for a change by hand arrive late', async () => {
  // Takes over the resolver of the levels request, so the test decides when the answer arrives.
  let answer: (levels: { data: unknown }) => void = () => {}
  const backend = useBackend({
    'GET /customer/field/cfg/get-intent-level-items': () => new Promise(resolve => (answer = resolve)),
  })
  const intent = useIntent()
  const edit = intent.openAction('edit')
  await intent.openAction('rejudge')
  // Typed while the levels are still on their way; a late edit opening would replace the action
  // and lose this text.
  intent.action.value.reason = '客户刚来电'
  answer({ data: [{ value: 'a', status: 1 }] })
  await edit
  expect(intent.action.value).toMatchObject({ mode: 'rejudge', reason: '客户刚来电', visible: true })
  backend.end()
})

it('keeps the field of the comments, and so what is written there, when a refresh fails', async () => {
  const tags = [{ fieldId: '2', tagName: '意向等级', code: 'intent_level' }]
  const detail = 'GET /customer/customer/detail/1'
  const backend = useBackend({ [detail]: { data: { tagClassList: [{ name: '', tags }] } } })
  const intent = useIntent()
  intent.vorId.value = '1'
  await intent.load()
  backend.answers[detail] = new Error('offline')
  await intent.load()
  expect(intent.fieldId.value).toBe('2')
  backend.end()
})
