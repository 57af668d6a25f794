/*
 * Runs `useToolbar` in the setup of a page from `openDetail`, against a backend with canned
 * answers, and reads the result through `allowedMenus` and `menusReady`. The menus are built
 * asynchronously, so a test changes a prop or calls `arrange` and then waits for the expected
 * types before it compares. What `arrange` keeps goes to storage, which is therefore cleared
 * before each test.
 */
import { reactive } from 'vue'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { storage } from '@/platform/storage'
import { getCachedDetailMenus } from '@/qvapp-customer/utils/storage'
import { useBackend } from '@/qv-base/testing/backend'
import { openDetail } from '../testing'
import { useToolbar } from './useToolbar'

const permission = { 'GET /ai-voice/permission': { data: ['@av:nlp:zhipu'] } }
/**
 * Each test puts its own cleanup here once the page is open; the empty default lets `afterEach`
 * run even if a test fails before that.
 */
let end = () => {}
beforeEach(() => storage.clear())
afterEach(() => end())

it('keeps a card of the server in the sheet, where the user has put it', async () => {
  const card = { id: '71', cardId: 'house-plan', cardName: '户型方案', dataUrl: '/plan' }
  const backend = useBackend({ ...permission, 'GET /customer/cus-detail-card-cfg/list': { data: [card] } })
  let toolbar!: ReturnType<typeof useToolbar>
  // `knows` turns the card's type down, so the cached menu must pass the filter by `isDynamic`
  // alone. If it were dropped there, its `hidden` flag would be lost with it.
  const props = reactive({ sendSmsMenu: false, knows: (type: string) => type !== 'house-plan' })
  const page = openDetail('', () => {
    toolbar = useToolbar(props, () => {})
  })
  end = () => (page.close(), backend.end())
  const isHidden = () => toolbar.allowedMenus.value.find(({ type }) => type === 'house-plan')?.hidden
  await vi.waitFor(() => expect(isHidden()).toBe(false))
  const offered = toolbar.allowedMenus.value
  toolbar.arrange(
    offered.filter(({ type }) => type !== 'house-plan'),
    offered.filter(({ type }) => type === 'house-plan'),
  )
  // The watcher on this prop rebuilds the menus from the cached ones. Waiting for `send-sms`
  // proves that the rebuild is over before `hidden` is checked.
  props.sendSmsMenu = true
  await vi.waitFor(() => expect(toolbar.allowedMenus.value.map(({ type }) => type)).toContain('send-sms'))
  expect(isHidden()).toBe(true)
})

it('keeps for the next customer what this one does not offer, when the user arranges the bar', async () => {
  const backend = useBackend(permission)
  let toolbar!: ReturnType<typeof useToolbar>
  const page = openDetail('', () => {
    toolbar = useToolbar({ visitorOrder: false, canInviteCollaborator: false }, () => {})
  })
  end = () => (page.close(), backend.end())
  await vi.waitFor(() => expect(toolbar.menusReady.value).toBe(true))
  const offered = toolbar.allowedMenus.value
  // `withOwn` removes this type from what is offered, though `menus` may still hold it; `arrange`
  // has to append such menus behind the others.
  expect(offered.map(({ type }) => type)).not.toContain('chooseCollaborator')
  toolbar.arrange(offered.slice(0, 2), offered.slice(2))
  // A missing one would come back at the front.
  expect(getCachedDetailMenus()[0].type).toBe(offered[0].type)
})

it('has the menus back on the bar that made room for the message, once that is sent', async () => {
  const backend = useBackend(permission)
  let toolbar!: ReturnType<typeof useToolbar>
  const props = reactive({ visitorOrder: false, sendSmsMenu: false })
  const page = openDetail('', () => {
    toolbar = useToolbar(props, () => {})
  })
  end = () => (page.close(), backend.end())
  await vi.waitFor(() => expect(toolbar.menusReady.value).toBe(true))
  const bar = () => toolbar.allowedMenus.value.filter(({ hidden }) => !hidden).map(({ type }) => type)
  const before = bar()
  props.sendSmsMenu = true
  await vi.waitFor(() => expect(bar()).toContain('send-sms'))
  props.sendSmsMenu = false
  await vi.waitFor(() => expect(bar()).not.toContain('send-sms'))
  // Compares the order too, so a menu that returns from the sheet to another place would fail.
  expect(bar()).toEqual(before)
})

it('does not wait for the start of a reception when the server arranges the bar', async () => {
  const item = { code: 'remark', name: '备忘提醒', isShow: 1 }
  const backend = useBackend({ ...permission, 'GET /customer/cus-detail-toolbar-cfg/list': { data: [item] } })
  let toolbar!: ReturnType<typeof useToolbar>
  const page = openDetail('', () => {
    // Without a server configuration, an undefined `visitorOrder` would hold `menusReady` back for
    // up to 3000 ms.
    toolbar = useToolbar({ visitorOrder: undefined }, () => {})
  })
  end = () => (page.close(), backend.end())
  await vi.waitFor(() => expect(toolbar.allowedMenus.value.map(({ type }) => type)).toEqual(['remark']))
  // Needs no wait of its own: with configured items there is no `await` between setting `menus`
  // and setting `menusReady`.
  expect(toolbar.menusReady.value).toBe(true)
})
