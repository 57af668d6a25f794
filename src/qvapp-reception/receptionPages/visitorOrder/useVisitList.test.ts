/*
 * Searches by name in a list whose fake server filters by both name and status, then leaves the
 * search with the system's back.
 */
import { expect, it } from 'vitest'
import { takesBack } from '@/platform/pages/stack'
import { mountSetup } from '@/qv-base/testing/mount'
import { answerWith } from '@/qvapp-vrz/testing/answerWith'
import { useVisitList } from './useVisitList'

it('shows a visitor who is searched for, whatever their state, until the desk chooses a tab', async () => {
  // One visitor is in state 0 and the other in state 2, so the second can't be found under tab
  // '0'.
  const visits = [
    { visitId: '1', name: '林晓', status: 0 },
    { visitId: '2', name: '周宁', status: 2 },
  ]
  answerWith({
    '/v3/visit': ({ status, name = '' }: { status: string[]; name?: string }) => ({
      data: visits.filter(one => one.name.includes(name) && status.includes(String(one.status))),
    }),
  })
  const { page, result } = mountSetup(useVisitList)
  const { visitor, tabId, search, ...list } = result
  const shown = () => [tabId.value, visitor.list.map(one => one.visitId).join()]
  list.startSearch()
  list.chooseSearchKey('name')
  for (const [text, tab, id] of [
    ['林晓', '0', '1'],
    ['周宁', 'all', '2'],
    ['江', 'all', ''],
  ]) {
    search.text = text
    await expect.poll(shown).toEqual([tab, id])
  }
  // A search with a hit comes first, so the empty list after the tap on '0' proves that the chosen
  // tab is kept.
  search.text = '周宁'
  await expect.poll(shown).toEqual(['all', '2'])
  tabId.value = '0'
  list.tabHandle()
  await expect.poll(() => visitor.isCompleted).toBe(true)
  expect(shown()).toEqual(['0', ''])
  // The entries run in order: the first back ends the search, and the second finds nothing left to
  // end.
  expect([takesBack(page), search.active, takesBack(page)]).toEqual([true, false, false])
})
