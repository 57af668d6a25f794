/** The rules of the template editor. */
import { listOf } from '@/qv-base/http/dataOf'
import type { BoardCard, BoardCardGroup } from '../dataQuantum/card'

/** `checked`: the card belongs to its group. */
export type EditedCard = BoardCard & { checked: boolean }
export type EditedGroup = BoardCardGroup<EditedCard>

const isSame = (one: BoardCard, other: BoardCard) => String(one.cardInfoId) === String(other.cardInfoId)
export const selectedOf = (cards: EditedCard[]) => cards.filter(card => card.checked)

export const editedGroups = (groups?: BoardCardGroup[] | null): EditedGroup[] =>
  listOf(groups).map(group => ({
    ...group,
    cardInfoList: listOf(group.cardInfoList)
      .map(card => ({ ...card, checked: true }))
      .sort((a, b) => (a.rank ?? 0) - (b.rank ?? 0)),
  }))

/** The group's cards as they stand now, followed by the rest of the catalogue. */
export function pickerList(catalogue: BoardCard[], cards: EditedCard[]): EditedCard[] {
  const selected = selectedOf(cards).filter(card => catalogue.some(one => isSame(one, card)))
  const others = catalogue
    .filter(one => !selected.some(card => isSame(one, card)))
    .map(one => ({ ...(cards.find(card => isSame(one, card)) ?? one), checked: false }))
  return [...selected, ...others]
}

/** The group's cards after the picker; those that the catalogue lacks stay at the end. */
export const cardsAddSure = (cards: EditedCard[], answer: EditedCard[]): EditedCard[] => [
  ...selectedOf(answer).map(entry => ({ ...cards.find(card => isSame(card, entry)), ...entry })),
  ...selectedOf(cards).filter(card => !answer.some(entry => isSame(card, entry))),
]

export const savedGroups = (groups: EditedGroup[]): EditedGroup[] =>
  groups.map((group, rank) => ({
    ...group,
    rank,
    cardInfoList: selectedOf(group.cardInfoList).map((card, rank) => ({ ...card, rank })),
  }))

export const isValidName = (name: string) => /^[\da-zA-Z\u4e00-\u9fa5()（）.|｜*?？\\]+$/.test(name)
