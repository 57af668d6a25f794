import { expect, it } from 'vitest'
import { managerListTypes } from './listTypes'

it.each([
  ['allocation', 'card refill card card refill card card refill card'],
  ['detail:guest', 'card - refill refill - refill refill - -'],
  ['detail:allocation', 'card refill card refill refill card card refill refill'],
  ['cluesEdit', '- - - - - - - card card'],
] as const)('refreshes each list type after "%s"', (change, expected) =>
  expect(['', ...'01234567'].map(type => managerListTypes[type]!.refresh[change] ?? '-').join(' ')).toBe(
    expected,
  ),
)
