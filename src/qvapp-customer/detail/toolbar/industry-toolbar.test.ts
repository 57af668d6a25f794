/*
 * Checks the path of a server-configured toolbar: filtering and sorting the items, turning each
 * into a known or newly made menu, then applying the user's arrangement. The known menus are three
 * plain ones with placeholder looks, so any other look in a result comes from the item or the
 * trade's tables.
 */
import { expect, it } from 'vitest'
import {
  applyToolbarPreferences,
  buildToolbarMenus,
  shownItems,
  type ToolbarConfigItem,
} from './industry-toolbar'
import type { ToolbarMenu } from './menus'

const menu = (type: string, title = type): ToolbarMenu => ({ type, title, icon: 'i', bg: '#1', color: '#2' })
const source = [menu('check', '查看录音'), menu('remark', '备忘提醒'), menu('plate', '盘客记录')]
/**
 * One item gives at most one menu, so undefined here means that the item was left out.
 */
const built = (item: ToolbarConfigItem, industry?: number | string) =>
  buildToolbarMenus([item], source, industry)[0]

it('takes the shown items in their order', () => {
  const items = [
    { code: 'a', isShow: 1, sort: '10' },
    { code: 'b', isShow: '1', sort: 2 },
    { code: 'c', isShow: 'true' },
    { code: 'd', isShow: 'yes' },
    { code: '', isShow: true },
    { code: 'e', sort: 1 },
    { code: 'f', isShow: true, sort: 2 },
  ]
  // c has no sort and counts as 0, b and f tie at 2 and keep their given order, and '10' is
  // compared as a number, so a comes last.
  expect(shownItems(items).map(({ code }) => code)).toEqual(['c', 'b', 'f', 'a'])
})

it.each<[name: string, item: ToolbarConfigItem, industry: any, expected: object | undefined]>([
  [
    "by its type, under the server's name",
    { code: 'remark', name: '备忘' },
    0,
    { type: 'remark', title: '备忘' },
  ],
  ['by its title without blanks', { code: 'x', title: '盘客 记录' }, 0, { type: 'plate', title: '盘客记录' }],
  ['not at all', { code: 'x', name: '新功能' }, 0, undefined],
  ['not in another trade', { code: 'viewRecording', name: '录音' }, 0, undefined],
  [
    "by the trade's code, with its title and route",
    { code: 'view_recording', name: '录音' },
    '4',
    { type: 'check', title: '查看录音', isToolbarRoute: true, hidden: false },
  ],
  [
    "made anew with the trade's look",
    { code: 'bindRecording', name: '绑', bg: '#9' },
    4,
    { type: 'bind', icon: 'i-hlv-bangdin', bg: '#9', color: '#4A88FF', isToolbarRoute: true },
  ],
  ['made anew only with a name', { code: 'beauty-plan' }, 4, undefined],
])('finds a configured menu %s', (_, item, industry, expected) => {
  // toMatchObject checks only the listed fields, so what a case does not name may differ.
  if (expected) expect(built(item, industry)).toMatchObject(expected)
  else expect(built(item, industry)).toBeUndefined()
})

it("lays the user's arrangement over it", () => {
  const menus = ['a', 'b', 'b', 'c', 'd', 'e', 'f'].map(type => menu(type))
  const shape = (list: ToolbarMenu[]) =>
    list.map(({ type, hidden }) => (hidden ? `(${type})` : type)).join('')
  // Both b menus stay and take two of the five visible places.
  expect(shape(applyToolbarPreferences(menus, undefined))).toBe('abbcd(e)(f)')
  const arrangement = [
    { type: 'gone' },
    { type: 'f' },
    { type: 'a', hidden: true },
    { type: 'f', hidden: true },
  ]
  // The unknown type is dropped and the second f finds nothing left to take. The doubled b shrinks
  // to one, and the rest follows without a limit.
  expect(shape(applyToolbarPreferences(menus, arrangement))).toBe('f(a)bcde')
})
