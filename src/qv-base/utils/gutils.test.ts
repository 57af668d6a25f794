/*
 * Checks how the menu builder turns the server's application list and the user's choice into tabs,
 * and how server icons and names replace the packaged ones. Each tab case builds once, then
 * compares the returned tabs with the ids and menus that the same call left in the store.
 */
import { beforeEach, expect, it } from 'vitest'
import { storage } from '@/platform/storage'
import { buildTabMenus, getAllMenus, mergeMenuIcons, menuCatalogue } from './gutils'
import { getOtherMenuIds, getSelfMenuIds } from './store'

// The ids and menus of one case would otherwise be read by the next.
beforeEach(() => storage.clear())

const apps = (...codes: string[]) => codes.map(code => ({ code, name: code.toLowerCase() }))
/**
 * The position becomes the sort number, so the argument order is the user's order.
 */
const choice = (...codes: string[]) => codes.map((code, sort) => ({ code, sort }))
const ids = (menus: { id: string }[]) => menus.map(({ id }) => id)
/**
 * Five known codes and one unknown: NEW_ONE is dropped before the limit of four is applied, so it
 * takes no tab's place.
 */
const many = ['APP_CUSTOMER', 'NEW_ONE', 'APP_DATA', 'APP_FOLLOW', 'APP_MESSAGE', 'APP_STAFF']

// Tabs follow the server's order, while the stored ids keep the user's. The limit of four binds
// only the fallback: five chosen applications all become tabs.
it.each([
  ['nothing offered', apps(), choice('APP_DATA'), ['more'], [], []],
  [
    'no choice',
    apps(...many),
    [],
    ['customerCenter', 'quantumData', 'follow', 'message', 'more'],
    undefined,
    ['staffCenter'],
  ],
  [
    'a choice in another order',
    apps('APP_CUSTOMER', 'APP_DATA', 'APP_FOLLOW'),
    choice('APP_DATA', 'APP_CUSTOMER'),
    ['customerCenter', 'quantumData', 'more'],
    ['quantumData', 'customerCenter'],
    ['follow'],
  ],
  [
    'five chosen',
    apps(...many),
    choice(...many),
    ['customerCenter', 'quantumData', 'follow', 'message', 'staffCenter', 'more'],
    undefined,
    [],
  ],
  [
    'a choice that is no longer offered',
    apps('APP_DATA'),
    choice('APP_VPK', 'constructor'),
    ['quantumData', 'more'],
    ['quantumData'],
    [],
  ],
])('builds the tabs: %s', async (_, list, config, tabs, selfIds, otherIds) => {
  expect(ids(await buildTabMenus(list, config))).toEqual(tabs)
  if (selfIds) expect(getSelfMenuIds()).toEqual(selfIds)
  expect(getOtherMenuIds()).toEqual(otherIds)
  expect(getAllMenus().at(-1)?.id).toBe('more')
})

it('takes the names and icons of the server, and keeps the packaged ones to fall back on', async () => {
  const icons = [
    { type: '1' as any, url: 'text' },
    { type: 2, url: 'selected' },
  ]
  const known = menuCatalogue.APP_DATA
  // The text '1' is not the number 1, so the normal icon stays the packaged one.
  expect(mergeMenuIcons({ code: 'APP_DATA', appIcons: icons }, known)).toEqual({
    iconPath: known.iconPath,
    selectedIconPath: 'selected',
    fallbackIconPath: known.iconPath,
    fallbackSelectedIconPath: known.selectedIconPath,
  })
  // The server's name is used only where sourcePlatform equals primaryAppId, so this line depends
  // on that configuration.
  expect((await buildTabMenus([{ code: 'APP_DATA', name: '经营' }], []))[0].text).toBe('经营')
})
