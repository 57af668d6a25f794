/*
 * Mounts the scope list with small sets of teams and employees, and checks its scroll position and
 * the rows a search gives.
 */
import { expect, it } from 'vitest'
import { mount, typeInto } from '@/qv-base/testing/mount'
import ScopeList from './ScopeList.vue'

const team = (id: string, name: string, ...employee_ids: string[]) => ({
  ...{ type: 'team', team_id: id, team_name: name, employee_ids },
})
const employee = (employee_id: string, employee_name: string) => ({
  ...{ type: 'employee', employee_id, employee_name },
})

it('begins each list at its top', async () => {
  const options = [team('0', '全部团队', '1'), team('1', '销售一组', '1'), employee('1', '方小满')]
  const { root, tap } = mount(ScopeList, { options, currentKey: '', busy: false })
  const scrolled = () => root.querySelector('ul')!.scrollTop
  const scroll = () => (root.querySelector('ul')!.scrollTop = 100)
  // The list has to be away from 0 first, or the check below would pass even if nothing moved it
  // back.
  scroll()
  await tap('1 人')
  expect(scrolled()).toBe(0)
  // Typing is a second way to a new list, so it is scrolled away again.
  scroll()
  await typeInto(root.querySelector('input'), '方')
  expect(scrolled()).toBe(0)
})

it('shows the teams of two employees with the same name', async () => {
  const options = [
    team('0', '全部团队', '1', '2', '3'),
    team('1', '销售一组', '1', '3'),
    team('2', '销售二组', '2'),
    ...[employee('1', '方小满'), employee('2', '方小满'), employee('3', '方圆')],
  ]
  const { root } = mount(ScopeList, { options, currentKey: '', busy: false })
  await typeInto(root.querySelector('input'), '方')
  const rows = [...root.querySelectorAll('[role=radio]')].map(row => row.textContent!.trim().split(/\s+/))
  // '方圆' is a unique name and gets no team. '全部团队' holds all three employees, yet it is not the
  // team shown for the two who share a name.
  expect(rows).toEqual([['方小满', '销售一组'], ['方小满', '销售二组'], ['方圆']])
})
