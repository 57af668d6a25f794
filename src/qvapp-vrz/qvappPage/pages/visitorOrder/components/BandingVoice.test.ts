import { expect, it, onTestFinished, vi } from 'vitest'
import { mount } from '@/qv-base/testing/mount'
import { answerWith, failsWith } from '@/qvapp-vrz/testing/answerWith'
import BandingVoice from './BandingVoice.vue'

it.each([
  ['counts as done when they are bound', [], 1],
  ['sends them again when they are not', [{ recordList: [{ recordId: '7' }] }], 2],
])('a binding whose answer was lost %s', async (_, unbound, times) => {
  const sent = answerWith({
    bindingRecordList: vi.fn(() => ({})).mockImplementationOnce(failsWith('-88')),
    getCrmNotRecordList: unbound,
  })
  onTestFinished(() => void vi.restoreAllMocks())
  const onChangeVoice = vi.fn()
  // A recording of its own for each case, as an unanswered binding is remembered.
  const visit = { visitId: String(times), visitStartDate: '2026-03-01 10:00:00' }
  const voiceList = [{ ...visit, recordList: [{ recordId: '7', recordDate: '', recordEndDate: '' }] }]
  const { root, tap } = mount(BandingVoice, { show: true, voiceList, onChangeVoice })
  await vi.waitFor(() => root.querySelector<HTMLElement>('[role=checkbox]')!.click())
  await tap('一键绑定')
  await vi.waitFor(() => expect(sent('bindingRecordList')).toHaveLength(1))
  await new Promise(done => setTimeout(done))
  await tap('一键绑定')
  await vi.waitFor(() => expect(onChangeVoice).toHaveBeenCalled())
  expect(sent('bindingRecordList')).toHaveLength(times)
})
