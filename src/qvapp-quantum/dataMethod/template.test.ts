/*
 * Takes one group through the editor's whole round trip, from stored ranks through the picker and
 * its answer to new ranks, and then checks which characters a name may have.
 */
import { expect, it } from 'vitest'
import type { BoardCard } from '../dataQuantum/card'
import { cardsAddSure, editedGroups, isValidName, pickerList, savedGroups } from './template'

const card = (name: string, more = {}): BoardCard => ({ cardInfoId: name, name, type: name, ...more })
const names = (cards: BoardCard[]) => cards.map(({ name }) => name).join('')

it("takes the picker's order, keeps each card's settings and the cards that the catalogue lacks", () => {
  const cardInfoList = [card('A', { rank: 2 }), card('X', { rank: 3 }), card('B', { rank: 1, config: 'own' })]
  const [group] = editedGroups([{ groupId: '1', name: '', cardInfoList }])
  // The ranks sort the group into B, A, X. The catalogue lacks X, so the picker shows B and A,
  // then the unticked C and D.
  const list = pickerList(
    [...'ABCD'].map(name => card(name, { config: 'default' })),
    group.cardInfoList,
  )
  expect(names(list)).toBe('BACD')

  const [b, a, c, d] = list
  group.cardInfoList = cardsAddSure(group.cardInfoList, [
    { ...c, checked: true },
    b,
    { ...a, checked: false },
    d,
  ])
  // A was in the answer but unticked, so it goes; X was not in the answer, so it stays, at the
  // end.
  expect(savedGroups([group])[0].cardInfoList).toMatchObject([
    { name: 'C', rank: 0 },
    { name: 'B', rank: 1, config: 'own' },
    { name: 'X', rank: 2 },
  ])
})

it.each([
  ['晨会（新）', true],
  ['a|b\\1?', true],
  ['a/b', false],
  ['周报!', false],
])('accepts the name %s: %s', (name, isValid) => expect(isValidName(name)).toBe(isValid))
