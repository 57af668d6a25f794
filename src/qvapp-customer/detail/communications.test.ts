/*
 * Checks the pure rules behind the contact list and the export sheet with fixed inputs: which tab
 * a link opens, how contacts are ordered and titled, how colleagues are gathered, and how names
 * and titles are put together.
 */
import { expect, it } from 'vitest'
import { clockOf, dayOf, entriesOf, flattenMinors, shortName, tabOf } from './communications'
import { customerJump, exportName, receptionNote, receptionTitle } from './exportSheet'

// Two words lead to the interview tab and two to the review tab; an unknown, empty or missing one
// falls back to 'all'.
it('opens the tab that a link names in any service’s words', () => {
  expect(['aivoice', 'visit', 'panke', 'SOP', 'pre', '', undefined].map(tabOf)).toEqual([
    ...['interview', 'interview', 'review', 'review'],
    ...['all', 'all', 'all'],
  ])
})

it('lists the contacts of the first group of a kind, newest first', () => {
  const groups = [
    {
      bizType: 'follow',
      infos: [
        { time: '2020-05-01 10:00:00', level2Type: ['', 'negotiation'] },
        { level1Type: 'follow' },
        { time: '2020/06/01 09:00:00', userInfo: { userId: '1' } },
      ],
    },
    { bizType: 'FOLLOW', infos: [{ time: '2021-01-01 00:00:00' }] },
  ]
  // The contact of 2021 sits in the second group and must not appear, though it is the newest.
  const entries = entriesOf(groups, 'follow')
  // The contact without a time sorts last. The blank first entry of `level2Type` is skipped, so
  // 'negotiation' gives the title; the others fall back to the label of their kind.
  expect(entries.map(({ time, title }) => [time, title])).toEqual([
    ['2020/06/01 09:00:00', '跟进'],
    ['2020-05-01 10:00:00', '谈单'],
    [undefined, '跟进'],
  ])
  expect(entries[0].mainUser).toEqual({ userId: '1', userName: '' })
  expect(entriesOf(groups, 'review')).toEqual([])
})

it('names every colleague once, also below one without a name', () => {
  const twice = { userId: '2', userName: '唐澈' }
  const minors = [
    { userId: '1', minors: [twice] },
    twice,
    { userName: '秦悦', minors: [{ userName: '秦悦' }] },
  ]
  // The nameless user 1 is left out, but 唐澈 below is kept; the second 唐澈 repeats id 2. 秦悦 has no
  // id and is recognised by name.
  expect(flattenMinors(minors).map(({ userName }) => userName)).toEqual(['唐澈', '秦悦'])
  // The emoji counts as one character, so it is neither cut in half nor counted twice.
  expect(['欧阳清歌', '小鹿😊妈', ''].map(shortName)).toEqual(['清歌', '😊妈', 'NA'])
  // An unreadable time stays visible as the day, while the clock is left empty.
  expect([dayOf('soon'), clockOf('soon'), dayOf('2020-05-01 10:00:00')]).toEqual(['soon', '', '2020/05/01'])
})

it('names the export by what is known of the customer', () => {
  const customer = { consultantName: '许诺', cusName: '林晓', cusPhone: '138****6620' }
  // The masked number contributes its last four digits.
  expect(exportName(customer)).toBe('许诺_林晓_6620')
  expect(exportName({ ...customer, visitTime: '2026-03-05 09:00:00', intentLevel: 'A' })).toBe(
    '许诺_3月5日_A级_林晓_6620',
  )
  // No count gives the plain title, and 5 and 9 share the one for five and more.
  expect(
    [undefined, 2, 5, 9].map(visitCount => receptionTitle({ visitStartTime: '03-05', visitCount })),
  ).toEqual(['03-05 客户到访', '03-05 客户二次到访', '03-05 客户五次及以上到访', '03-05 客户五次及以上到访'])
  expect(receptionNote({ specialVisit: 1, duration: '5分钟', specialReason: '取资料' })).toBe('备注：取资料')
  expect(JSON.parse(customerJump('1', 'e', 't')).params).toEqual({ id: '1' })
})
