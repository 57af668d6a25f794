import { expect, it } from 'vitest'
import { h, nextTick, reactive } from 'vue'
import { mount } from '@/qv-base/testing/mount'
import RankPanel from './RankPanel.vue'

const list = ['邻里置业', '安家房产'].map((name, at) => ({ id: `${at}`, name, value: 1, rank: at + 1 }))
const tabs = [{ label: '排行榜' }]

it('keeps the tapped row under the finger when a long one above it folds', async () => {
  const state = reactive({ tabs, list, sortAsc: false, expandedId: '0' })
  const { page, root, tap } = mount({
    render: () =>
      h(
        RankPanel as any,
        { ...state, onClickItem: () => (state.expandedId = '1') },
        { default: () => h('p', '成员') },
      ),
  })
  const scroller = (page.scroller.value = document.createElement('div'))
  scroller.scrollTop = 1500
  const second = root.querySelectorAll('.row')[1]
  // The members of the first row are 1,400 px high.
  second.getBoundingClientRect = () => new DOMRect(0, root.querySelector('li:first-child p') ? 500 : -900)
  await tap('安家房产')
  await nextTick()
  expect(scroller.scrollTop).toBe(100)
})

it('has an arrow only in rows that open something', () => {
  const arrows = (props: object) =>
    mount(RankPanel as any, { tabs, list, sortAsc: false, ...props }).root.querySelectorAll('.row > svg')
      .length
  expect([arrows({}), arrows({ opensList: true }), arrows({ expandedId: '' })]).toEqual([0, 2, 2])
})
