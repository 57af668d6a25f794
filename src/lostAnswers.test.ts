/** The server does what it is asked, but its answer gets lost. */
import { ref } from 'vue'
import { expect, it, onTestFinished, vi } from 'vitest'
import { getCustomerComments } from '@/api/customerCommentApi'
import { visitScoreApi } from '@/api/visitScoreApi'
import CommentList from '@/components/customer/CommentList.vue'
import { useCustomerMemo } from '@/components/customer/memo/useCustomerMemo'
import { useFocusPoints } from '@/composables/useFocusPoints'
import { carryOut, withReread } from '@/composables/useReread'
import type { Question } from '@/platform/dialogs'
import { standIn } from '@/platform/phone'
import { useBackend } from '@/qv-base/testing/backend'
import { mount, mountSetup } from '@/qv-base/testing/mount'
import { convertFields, getSopAllField } from '@/qvapp-beta/api/sop'
import { useTaskPoll } from '@/qvapp-beta/guest-reception-sop/useTaskPoll'
import { useCardFields } from '@/qvapp-customer/customer/useCardFields'
import { usePortrait } from '@/qvapp-customer/portrait/usePortrait'
import { useBoardCards } from '@/qvapp-quantum/dataQuantum/useBoardCards'
import type { QuantumTempCondition } from '@/services/quantumStorage'

const lost = new Error('request:fail')

interface Change {
  /** What the server has, before and after the change. */
  before: unknown
  after: unknown
  read: string
  send: string
  /** Runs in a page's setup. */
  open(): { load(): unknown; act(): unknown; shown(): unknown }
}
const area = (show: boolean) => [{ cardValue: 'area', cardName: '面积', show }]
const graphs = (isShown: boolean) => [{ id: '1', fieldName: '年龄', hasShow: isShown }]
const board = (...names: string[]) => ({
  cardGroupVOList: [{ groupId: '1', cardInfoList: names.map(name => ({ templateCardId: name, name })) }],
})
const boardFilter = { tabIndex: 'all', ptabIndex: '0', pdate: [], tempCondition: { conditions: [] } }

const changes: Record<string, Change> = {
  'a field was hidden on the cards': {
    before: area(true),
    after: area(false),
    read: 'GET /customer/customer/list-page/config',
    send: 'POST /customer/customer/list-page/config',
    open() {
      const cards = useCardFields(() => {})
      async function act() {
        await cards.openCardFieldPopup()
        cards.toggleCardField({ index: 0, actionType: 'hide' })
        await cards.saveCardFieldConfig()
      }
      return { load: cards.getCard, act, shown: () => cards.cardConfigList.value }
    },
  },
  'a reminder was done': {
    before: { id: '3', done: 0 },
    after: { id: '3', done: 1 },
    read: 'GET /customer/memo/detail/1',
    send: 'GET /customer/memo/done/3',
    open() {
      const { memo, open: load, finish: act } = useCustomerMemo(() => '1')
      return { load, act, shown: () => ({ id: memo.memoId, done: memo.done }) }
    },
  },
  'a point was deleted': {
    before: { allPoints: [{ id: '1' }, { id: '2' }] },
    after: { allPoints: [{ id: '2' }] },
    read: 'GET /panke/focus/vor/list',
    send: 'DELETE /panke/focus/delete-focus',
    open() {
      const { list, load, remove } = useFocusPoints({
        load: async () => (await visitScoreApi.pankeFocusList()).data?.allPoints ?? [],
        status: async () => 0,
        make: async () => {},
      })
      return { load, act: () => remove(list.value[0], ''), shown: () => ({ allPoints: list.value }) }
    },
  },
  'the fields of a review were taken over': {
    before: { taskStatus: 2, fieldList: [{ fieldId: '1' }] },
    after: { taskStatus: 2, fieldList: [] },
    read: 'GET /panke/panke/sop/sop-all-field',
    send: 'POST /panke/panke/sop/convertFields',
    open() {
      const { data, start } = useTaskPoll(options => getSopAllField('5', options))
      const act = () => withReread(() => convertFields({ sopId: '5', ignore: true, fieldList: [] }))
      return { load: start, act: () => act().catch(() => {}), shown: () => data.value }
    },
  },
  'a card was removed from the board': {
    before: board('来访', '跟进'),
    after: board('跟进'),
    read: 'POST /quantum/card/template',
    send: 'POST /quantum/card/info/remove',
    open() {
      const cards = useBoardCards('1', ref(boardFilter as unknown as QuantumTempCondition))
      const act = () => cards.clickPopItem('remove', 0)
      return {
        load: cards.cardTemplate,
        act,
        shown: () => board(...cards.cardList.value.map(one => one.name)),
      }
    },
  },
  'a card was removed from a portrait': {
    before: graphs(true),
    after: graphs(false),
    read: 'GET /vor-ai/out/graph/sort',
    send: 'POST /vor-ai/graph/sort',
    open() {
      const { cache, cards, removeCard } = usePortrait()
      const act = () => removeCard(cards.graphListAll.value[0])
      return { load: () => cache.load('k'), act, shown: () => graphs(cards.graphListAll.value.length > 0) }
    },
  },
}

it.each(Object.entries(changes))('shows that %s', async (_, { before, after, read, send, open }) => {
  let stored = before
  const backend = useBackend({
    'GET /customer/out/get-cache/k': { data: { cacheStr: '{"groupId":"1"}' } },
    'POST /vor-ai/out/graph/list': { data: { graphList: [{ id: '1', fieldCode: '1', fieldName: '年龄' }] } },
    [read]: () => ({ data: stored }),
    [send]: () => ((stored = after), lost),
  })
  onTestFinished(backend.end)
  onTestFinished(
    standIn('dialogs', { ask: async (question: Question) => (await carryOut(question.onConfirm!)) === true }),
  )
  const { load, act, shown } = mountSetup(open).result
  await load()
  await vi.waitFor(() => expect(shown()).toEqual(before))
  await act()
  await vi.waitFor(() => expect(shown()).toEqual(after))
})

it('does not offer to delete a comment again', async () => {
  let comments = [{ commentId: '1', comments: '周六带合同', commentatorName: '许诺' }]
  const backend = useBackend({
    'GET /customer/comment/list': () => ({ data: comments }),
    'DELETE /customer/comment/1': () => ((comments = []), lost),
  })
  onTestFinished(backend.end)
  onTestFinished(
    standIn('dialogs', { ask: async (question: Question) => (await carryOut(question.onConfirm!)) === true }),
  )
  const { root, tap } = mount(CommentList, { ask: () => getCustomerComments('7') })
  await vi.waitFor(() => expect(root.textContent).toContain('周六带合同'))
  await tap('更多')
  await tap('删除')
  await vi.waitFor(() => expect(root.textContent).toContain('暂无评论'))
  expect(root.querySelector('[role=dialog]:not(.panel-leave-active)')).toBeNull()
})
