import { afterEach, expect, it, vi } from 'vitest'
import { answerWith, failsWith } from '@/qvapp-vrz/testing/answerWith'
import { saveAuthConfig } from '@/vorenza/qv-base/utils/storage'
import { followSaver, followTypeOf, loadFollowForms } from './followForm'

afterEach(() => vi.restoreAllMocks())

it.each([
  [{ cusStatus: '20' }, undefined, 32],
  [{ cusStatus: '20' }, '30', 30],
  [{ cusStatus: '20', visitId: '5' }, 22, 30],
  [{ cusStatus: '31' }, 22, 30],
])('%j with the choice %s gets form %i', (query, chosen, type) =>
  expect(followTypeOf(query, chosen)).toBe(type),
)

it('hides every tag field while the recording has not reached the visit', async () => {
  saveAuthConfig({ aiVoiceCard: { sn: 'HB1' } })
  const data = [{ fieldFormat: 20 }, { fieldFormat: '20' }, { fieldFormat: 1 }]
  answerWith({ '/get-follow-detail': { form: [{ data }] }, '/getVisitRecordList': [{}] })
  expect((await loadFollowForms({ source: '1', visitId: '5' }))[30]).toEqual([{ data: [{ fieldFormat: 1 }] }])
})

it.each([
  ['offers a retry', 'got no answer', '-88', 'rejected'],
  ['opens', 'was refused', '400', 'fulfilled'],
])("an enquiry's form %s when the form for a visit %s", async (_, _cause, code, status) => {
  const load = ({ followType }: { followType?: number }) => (followType ? { form: [] } : failsWith(code)())
  answerWith({ '/get-follow-detail': load })
  expect(await Promise.allSettled([loadFollowForms({ cusStatus: '20' })])).toMatchObject([{ status }])
})

it.each([
  ['-98', '', '保存失败'],
  ['400', '该客户已分配给同事', '该客户已分配给同事'],
])('completes the visit only once when the follow-up has failed with %s', async (code, msg, shown) => {
  const sent = answerWith({ '/save-follow': vi.fn().mockImplementationOnce(failsWith(code, msg)) })
  const onCompleted = vi.fn()
  const save = followSaver({ visitId: '5', pendingComplete: '1' }, onCompleted)
  expect([await save([], 30), await save([], 30)]).toEqual([shown, ''])
  expect([sent('/visit/complete').length, onCompleted.mock.calls.length]).toEqual([1, 1])
})

it.each([
  ['nothing else is recorded', [{ visitId: '9', recordStatus: 0 }], true],
  ['another reception is recorded', [{ visitId: '9', recordStatus: 1 }], false],
])('takes a completion whose answer was lost for done while %s', async (_, running, uploadVoice) => {
  const sent = answerWith({ '/visit/complete': failsWith('-88'), '/v3/visit': { data: running } })
  const onCompleted = vi.fn()
  const save = followSaver({ visitId: '5', pendingComplete: '1', recordStatus: '1' }, onCompleted)
  expect(await save([], 30)).toBe('')
  expect([sent('/visit/complete').length, sent('/save-follow').length]).toEqual([1, 1])
  expect(onCompleted).toHaveBeenCalledExactlyOnceWith({ uploadVoice, visitId: '5', recordStatus: '1' })
})

it.each([
  ['somebody has completed the visit already', [], ''],
  ['it still runs', [{ visitId: 5 }], '接待完成失败'],
])('saves the follow-up after a refused completion when %s', async (_, data, failure) => {
  const sent = answerWith({ '/visit/complete': failsWith('400'), '/v3/visit': { data } })
  const save = followSaver({ visitId: '5', pendingComplete: '1' }, () => {})
  expect(await save([], 30)).toBe(failure)
  expect(sent('/save-follow')).toHaveLength(failure ? 0 : 1)
})
