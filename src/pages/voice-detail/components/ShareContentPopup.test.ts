/*
 * Opens the share popup with an earlier choice and confirms it unchanged, to see which summaries
 * are still sent.
 */
import { expect, it, vi } from 'vitest'
import type { SummaryTab } from '@/api/summaryApi'
import { mount } from '@/qv-base/testing/mount'
import ShareContentPopup from './ShareContentPopup.vue'

it('forgets a chosen summary that was deleted meanwhile', async () => {
  const onConfirm = vi.fn()
  const { tap, view } = mount(ShareContentPopup, { onConfirm })
  const summaries = ['1', '2'].map(id => ({ id, question: `总结${id}` }) as SummaryTab)
  // Summary 3 is chosen but no longer in the list of 1 and 2, so only 2 may remain.
  const before = { includeTranscript: false, onlySummary: true, summaryIds: ['3', '2'], summaries }
  view.show({ summaryList: summaries, shareContent: before })
  await tap('生成分享链接')
  expect(onConfirm).toHaveBeenCalledWith(expect.objectContaining({ summaryIds: ['2'] }))
})
