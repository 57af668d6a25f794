import { h, reactive } from 'vue'
import { expect, it, vi } from 'vitest'
import { mount } from '@/qv-base/testing/mount'
import SearchFilter from './SearchFilter.vue'

it('searches with the team that is ticked among all filters, and forgets it when they are closed', async () => {
  const userInfoList = ['1', '2'].map(userId => ({ userId, userName: `销售${userId}` }))
  const onSelectSearch = vi.fn()
  const state = reactive({
    moduleValue: { majorUserIds: [] as string[] },
    selectArr: ['majorUserIds'],
    teamTreeData: [{ teamId: '7', teamName: '一组', userInfoList }],
    'onUpdate:moduleValue': (form: object) => void Object.assign(state.moduleValue, form),
    onSelectSearch,
  })
  const { tap } = mount({ render: () => h(SearchFilter, state) })
  const tickTeam = async () => {
    await tap('全部筛选')
    await tap('全部')
    await tap('一组')
  }
  await tickTeam()
  await tap('关闭')
  expect([state.moduleValue.majorUserIds, onSelectSearch.mock.calls.length]).toEqual([[], 0])
  await tickTeam()
  await tap('确定')
  expect([state.moduleValue.majorUserIds, onSelectSearch.mock.calls.length]).toEqual([['1', '2'], 1])
})
