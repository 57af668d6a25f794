/*
 * Runs the navMenus store with its real providers and compares the resulting bar as one line of
 * text. The base context switches every provider off, so each case turns on just what it is about.
 * Most cases pass their own starting list; the last test reads back what the store kept from the
 * run before.
 */
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, it, vi } from 'vitest'
import { isSalesUser } from '@/qv-base/utils/roles'
import { defaultDetailMenus } from '@/qvapp-customer/utils/detailMenus'
import type { ToolbarMenu } from './menus'
import { navMenus, type MenuProcessContext } from './navMenus'

// Automocked, so isSalesUser returns nothing until beforeEach gives it an answer.
vi.mock('@/qv-base/utils/roles')

const context: MenuProcessContext = {
  permissionCodes: [],
  hasSop: false,
  isNlpModel: true,
  hasToolbarConfig: false,
  dynamicMenus: [],
  sendSmsMenu: false,
}
/**
 * The default url makes this count as a menu from the server, which is dropped unless dynamicMenus
 * still holds it. Cases clear the url for the app's own menus.
 */
const card = (type: string, more = {}) => ({
  title: type,
  type,
  icon: '',
  bg: '',
  color: '',
  url: '/x',
  ...more,
})
/** "type" on the bar, "(type)" in the sheet only. */
const shape = (menus: ToolbarMenu[]) =>
  menus.map(({ type, hidden }) => (hidden ? `(${type})` : type)).join(' ')

beforeEach(() => {
  // A fresh store for each test, so a list kept by one does not become the start of the next.
  setActivePinia(createPinia())
  vi.mocked(isSalesUser).mockReturnValue(true)
})

const build = async (more: Partial<MenuProcessContext>, list = defaultDetailMenus()) =>
  shape(await navMenus().processNavMenus({ ...context, navMenus: list, ...more }))

// The limit of five applies after all providers: send-sms enters at index 2 and pushes plate into
// the sheet. With the second module, plate and bind are already hidden by the strategy, while
// remark goes there by the limit.
it.each<[name: string, more: Partial<MenuProcessContext>, expected: string]>([
  [
    'the defaults',
    {},
    'customerPainPoint portrait chooseCollaborator remark plate (bind) (check) (visiting)',
  ],
  [
    'something to send',
    { sendSmsMenu: true },
    'customerPainPoint portrait send-sms chooseCollaborator remark (plate) (bind) (check) (visiting)',
  ],
  [
    'no language model',
    { isNlpModel: false },
    'portrait chooseCollaborator remark plate bind (check) (visiting)',
  ],
  [
    'the second module',
    { permissionCodes: ['app:cus:vorane'] },
    'customerPainPoint portrait vorenza-follow-up vorenza-edit chooseCollaborator (remark) (plate) (bind) (check) (visiting)',
  ],
  [
    'guided reviews',
    { hasSop: true },
    'customerPainPoint portrait chooseCollaborator remark plate (bind) (check) (visiting) (reception-pro)',
  ],
  [
    'cards of the server',
    { dynamicMenus: [card('a'), card('b')] },
    'a b customerPainPoint portrait chooseCollaborator (remark) (plate) (bind) (check) (visiting)',
  ],
])('builds the bar with %s', async (_, more, expected) => {
  expect(await build(more)).toBe(expected)
})

it('drops what no longer applies to this customer, and keeps the place of what still does', async () => {
  // old and card are no longer sent, and send-sms goes because there is no message. The hidden a
  // is still sent, so it keeps its place and its flag, and only b is put in front.
  const list = [
    card('old'),
    card('card', { url: '', isDynamic: true }),
    card('remark', { url: '' }),
    card('a', { hidden: true }),
    card('send-sms', { url: '' }),
  ]
  expect(await build({ dynamicMenus: [card('a'), card('b')] }, list)).toBe('b remark (a)')
  // The permission code alone is not enough: without the sales role the stored vorenza-edit is
  // removed as well.
  vi.mocked(isSalesUser).mockReturnValue(false)
  const vorenza = [card('vorenza-edit', { url: '' }), card('remark', { url: '' })]
  expect(await build({ permissionCodes: ['app:cus:vorane'] }, vorenza)).toBe('remark')
})

it('starts the next page from the list of the last one', async () => {
  await build({ dynamicMenus: [card('a')] })
  expect(shape(navMenus().getNavMenus())).toMatch(/^a customerPainPoint/)
  // The card a takes one of the five places, so four of the defaults stay beside it.
  expect(navMenus().visibleMenus).toHaveLength(5)
})
