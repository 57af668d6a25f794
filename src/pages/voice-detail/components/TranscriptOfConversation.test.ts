/*
 * Tests the transcript in three situations: selecting sentences to confirm, stepping through
 * search hits while speakers are filtered, and tapping a face in a single row. The first two find
 * their buttons by text, and the second reads its position from the counter.
 */
import { h, nextTick, reactive, ref } from 'vue'
import { expect, it, vi } from 'vitest'
import { mount } from '@/qv-base/testing/mount'
import SentenceRow from './SentenceRow.vue'
import TranscriptOfConversation from './TranscriptOfConversation.vue'

// The third value is the expected `isAllSelected`. With the consultant hidden, 全选 takes only the
// customer's sentence, which is not the whole talk. The order of the chosen roles differs from
// that of the speakers and must not matter.
it.each([
  ['nobody', ['客户', '顾问'], true],
  ['the consultant', ['客户'], false],
])('with %s hidden, all sentences on show are the whole talk (%3$s)', async (_, roles, isAllSelected) => {
  const texts = ['顾问', '客户'].map(role => ({ role, text: '您好', beginTime: 0, endTime: 900 }))
  const speakers = [{ role: '顾问' }, { role: '客户' }]
  const onSelectConfirm = vi.fn()
  const { tap } = mount(TranscriptOfConversation, {
    texts,
    speakers,
    selectedSpeakers: roles.map(role => ({ role })),
    mode: 'select',
    onSelectConfirm,
  })
  await tap('全选')
  await tap('确定')
  expect(onSelectConfirm).toHaveBeenCalledWith(expect.objectContaining({ isAllSelected }))
})

it('keeps to the hits of a check when other speakers are chosen', async () => {
  const speakers = [{ role: '顾问' }, { role: '客户' }, { role: '家属' }]
  const texts = ['顾问', '客户', '客户', '顾问', '客户', '家属'].map((role, at) => ({
    role,
    text: `第${at}句`,
    beginTime: at * 1000,
    endTime: at * 1000 + 900,
  }))
  const props = reactive({ texts, speakers, selectedSpeakers: speakers })
  const view = ref<InstanceType<typeof TranscriptOfConversation>>()
  const { root, tap } = mount(() => h(TranscriptOfConversation, { ref: view, ...props }))
  const count = () => root.querySelector('.count')?.textContent

  // Every sentence contains 句, but only 1, 3 and 4 are hits of the check.
  view.value!.search({ keyword: ['句'], textIndexList: [1, 3, 4] })
  await nextTick()
  expect(count()).toBe('1/3')
  // Going back from the first hit wraps round to the last.
  await tap('上一处')
  expect(count()).toBe('3/3')
  // Without the consultant hits 1 and 4 remain. With the relative alone none does, although
  // sentence 5 contains the keyword. With everybody back the count starts at the first of three.
  for (const [selected, shown] of [
    [speakers.slice(1), '2/2'],
    [speakers.slice(2), '0/0'],
    [speakers, '1/3'],
  ] as const) {
    props.selectedSpeakers = [...selected]
    await nextTick()
    await nextTick()
    expect(count()).toBe(shown)
  }
})

it("without a session, a tap on a colleague's face goes to the sentence", () => {
  const onClick = vi.fn()
  const info = { role: '顾问', text: '您好', beginTime: 0, endTime: 900 }
  const { root } = mount(SentenceRow, { info, roleInfo: { userId: '9001' }, onClick })
  root.querySelector<HTMLElement>('.avatar')!.click()
  expect(onClick).toHaveBeenCalledOnce()
})
