/*
 * Pins down the card rules as tables of variant, list type, card and expected result, followed by
 * single cases for tags, completeness and the time lines. Many cards carry just the fields a rule
 * reads, and numbers appear as strings too, because the rules convert before they compare.
 */
import { expect, it } from 'vitest'
import { clueToCardInfo } from '../../util/clueToCardInfo'
import { cardRules, completenessOf, tagsOf, trackOf } from './cardRules'

// Status 40 in the manager's overdue list shows a text even at -1, whereas status 31 shows none
// there, be it -1 or '-1'. Status 60 has no due date at all, so its 2 days are ignored. An absent
// label may be null, undefined or empty, which the assertion treats alike.
it.each([
  ['manager', 'overdue', { cusStatus: 40, overDay: 2 }, '2天后回收'],
  ['manager', 'overdue', { cusStatus: 40, overDay: -1 }, '今日回收'],
  ['manager', 'overdue', { cusStatus: 60, overDay: 2 }, ''],
  ['manager', 'overdue', { cusStatus: 31, overDay: -1 }, ''],
  ['manager', 'overdue', { cusStatus: 31, overDay: '-1' }, ''],
  ['consultant', '', { overDay: '-1', waitExpiredDay: '-1', exemptionLate: '0' }, ''],
  ['manager', '0', { backReason: '逾期回收', exemptionLate: 1 }, '逾期回收'],
  ['manager', '2', { rubbishReason: '手动移入', oppType: 'JOINT_FOLLOWER' }, ''],
  ['manager', '', { cusStatus: 40, overDay: 0 }, ''],
  ['team', '1', { cusStatus: 31, overDay: 0 }, ''],
  ['team', '1', { cusStatus: 40, overDay: 0 }, '今日回收'],
  ['team', '1', { cusStatus: 40, overDay: 0, exemptionLate: 1 }, '免逾期'],
  ['consultant', 'soonToExpire', { waitExpiredDay: 5 }, '5天后逾期'],
  ['consultant', 'soonToExpire', { waitExpiredDay: -3 }, ''],
  ['consultant', '0', { cusStatus: 40, overDay: 0 }, ''],
] as const)('labels the %s card of type "%s" for %o', (variant, type, card, label) =>
  expect(cardRules[variant].dueLabel(card as object, type) ?? '').toBe(label),
)

// Of two numbers joined by a comma, one that can be dialled is enough for 'call', so the masked
// 138****1111 does no harm beside a full one. A hidden phone (`ifHidePhone` 1) offers nothing even
// when the number is complete.
it.each([
  ['manager', '1', { cusStage: 1 }, 'assign'],
  ['manager', '', { cusStage: 2 }, 'toPublicPool'],
  ['team', '', { cusStage: 2 }, 'assign'],
  ['consultant', '', { phone: '13800001111', ifHidePhone: 1 }, undefined],
  ['consultant', '', { phone: '138****1111,0085266123456' }, 'call'],
  ['consultant', '', { phone: '20000001766720331' }, undefined],
  ['consultant', 'clue', clueToCardInfo({ cluePhone: '13800001111' }), 'call'],
  ['consultant', 'clue', clueToCardInfo({ cluePhone: '138****1111' }), undefined],
  ['consultant', '0', {}, 'grab'],
] as const)('offers the quick action of the %s card of type "%s" for %o', (variant, type, card, action) =>
  expect(cardRules[variant].quickAction(card, type)).toBe(action),
)

// Each text counts for at most 4 characters: 4 + 4 + 4 = 12 leaves one tag, while 必买 gives 2 + 4 +
// 4 = 10 and keeps both. The third tag is cut before the widths are added.
it('shows one tag only beside a long intent text', () => {
  const tagList = [
    { childrenTags: ['看重学区', '看重地铁', '其他'].map(tagName => ({ tagId: tagName, tagName })) },
  ]
  expect(tagsOf({ tagList, intentLevelDesc: '一般意向' }, false)).toEqual(['看重学区'])
  expect(tagsOf({ tagList, intentLevelDesc: '必买' }, false)).toEqual(['看重学区', '看重地铁'])
})

// A stage of 0 is a real value and shows as 0%; null is not a number and gives an empty text.
it('rounds completeness half up and hides a missing one', () =>
  expect([0.456, '0.285', 0, null].map(perfectScale => completenessOf({ perfectScale }))).toEqual([
    '46%',
    '29%',
    '0%',
    '',
  ]))

it('shows the number of a clue whose other phone field is null', () =>
  expect(clueToCardInfo({ cluePhone: '13800001111', phone: null }).phone).toBe('13800001111'))

// Neither card has a visit time: statistics drops that line, the manager's card keeps it with a
// dash.
it('drops an empty second line on the statistics card only', () => {
  expect(trackOf({}, 'statistics', {})).toEqual([{ label: '跟进时间', value: '-' }])
  expect(trackOf({}, 'manager', { isClue: true }).map(line => line.label)).toEqual([
    '分配时间',
    '最近访问时间',
  ])
})

// The house number looks much like a date, yet passes through the same time formatting unchanged.
it('shows times without seconds, and leaves a house number as it is', () =>
  expect(
    trackOf({ latestFollowTime: '2020-03-05 09:30:12' }, 'statistics', {
      trackSecondaryLabel: '认购房源',
      trackSecondaryValue: '2020-1-902',
    }),
  ).toEqual([
    { label: '跟进时间', value: '2020/03/05 09:30' },
    { label: '认购房源', value: '2020-1-902' },
  ]))
