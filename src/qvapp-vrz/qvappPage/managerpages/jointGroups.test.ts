/*
 * Checks on several customer lists that allotting or discarding one member of a joint group moves
 * the other member too. The stubbed server keeps the customers in a variable, and its move
 * requests change the whole group there. What the cards show afterwards tells whether the list has
 * caught up with both members.
 */
import type { Component } from 'vue'
import { expect, it, onTestFinished, vi } from 'vitest'
import { ask } from '@/platform/dialogs'
import { mount } from '@/qv-base/testing/mount'
import { answerWith } from '@/qvapp-vrz/testing/answerWith'
import { saveAuthConfig } from '@/vorenza/qv-base/utils/storage'
import StatisticCustomers from '../pages/statistic-customer-list/index.page.vue'
import ManagerList from './managerList/index.page.vue'
import TeamList from './managerList/teamList.page.vue'
import OverdueList from './overdueList/index.page.vue'

// With `spy` the dialogs keep their real code, and `ask` alone is given an answer below.
vi.mock('@/platform/dialogs', { spy: true })
// Renders all the items, so that no card is missing for want of a measured height.
vi.mock('virtua/vue', () => ({
  Virtualizer: (props: any, { slots }: any) => props.data.map((item: unknown) => slots.default({ item })),
}))

/**
 * The ids equal the positions, which lets the stub for a single customer look one up by index. 荆溪
 * has no joint type and is the control that must not move.
 */
const inPool = ['荆溪', '沃野', '沃若'].map((name, at) => ({
  oppId: String(at),
  cusId: String(at),
  name,
  oppType: ['', 'JOINT_MASTER', 'JOINT_FOLLOWER'][at],
  cusStage: 0,
  saleName: '',
}))
const allot = ['分配', '苏念', '分配', '确定']
const discard = ['更多', '移入垃圾箱']
/**
 * What the cards read after an allotment in a list that keeps its customers. In the public pool
 * the pair disappears instead.
 */
const withConsultant = ['荆溪', '沃野：苏念', '沃若：苏念']

it.each<[string, Component, string, string, string, string[], string[]]>([
  ['the public pool', ManagerList, 'XSJL', '?type=0', '/manage/pub', allot, ['荆溪']],
  ['the public pool', ManagerList, 'XSJL', '?type=0', '/manage/pub', discard, ['荆溪']],
  ['all customers', ManagerList, 'XSJL', '', '/manage', allot, withConsultant],
  ["a team's customers", TeamList, 'TDJL', '', '/get-team-list', allot, withConsultant],
  ['overdue customers', OverdueList, 'XSJL', '?overdueType=overdue', '/expired-cus', allot, withConsultant],
  ['a figure', StatisticCustomers, 'XSJL', '', '/statistics-customers', allot, withConsultant],
])(
  'in the list of %s, a joint customer takes the whole group along (%#)',
  async (_, list, currentRoleCode, query, path, taps, shown) => {
    saveAuthConfig({ user: { currentRoleCode } as any })
    // The server's state for one case. It starts from `inPool` again each time, since moves build
    // new records and leave the shared ones unchanged.
    let customers = inPool
    const moveGroup = (cusStage: number, saleName: string) => () =>
      void (customers = inPool.map(one => (one.oppType ? { ...one, cusStage, saleName } : one)))
    vi.mocked(ask).mockResolvedValue(true)
    answerWith({
      [path]: () => ({
        data: customers.filter(one => path !== '/manage/pub' || !one.cusStage),
        totalPages: 1,
      }),
      '/single-info': ({ oppId }: { oppId: string }) => customers[Number(oppId)],
      '/get-team-people': { userSet: [{ saleId: '7', name: '苏念' }] },
      '/joint/group/get': { groupId: 1, master: inPool[1], follower: [inPool[2]] },
      '/assign': moveGroup(1, '苏念'),
      '/change-phase': moveGroup(2, ''),
    })
    onTestFinished(() => void vi.restoreAllMocks())
    const { page, root, tap } = mount(list, {}, query)
    page.scroller.value = root.firstElementChild as HTMLElement
    await expect.poll(() => root.textContent).toContain('沃若')
    for (const name of taps) await tap(name, -1)
    // Reduces a card to the known names in it, so an allotted customer reads '沃野：苏念' and one
    // without a consultant just '荆溪'.
    const cards = () =>
      [...root.querySelectorAll('.customer-item')].map(card =>
        card.textContent.match(/荆溪|沃野|沃若|苏念/g)?.join('：'),
      )
    await expect.poll(cards).toEqual(shown)
  },
)
