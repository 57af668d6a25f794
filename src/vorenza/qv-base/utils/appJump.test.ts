/*
 * Runs `appJump` with a faked launch text and page host and checks what storage holds afterwards.
 * Each case starts with an earlier request in storage. A complete jump for the role `ZYGW`
 * replaces it, relaunches once and clears the launch text; the other cases leave all three
 * untouched.
 */
import { afterEach, beforeEach, expect, it } from 'vitest'
import { standIn } from '@/platform/phone'
import { storage } from '@/platform/storage'
import { appJump } from './appJump'
import { saveAuthConfig, type SessionUser, subAppStorageKeys } from './storage'

const earlier = 'an earlier request'
let launched: string
let opened: string[]
const restores: (() => void)[] = []

beforeEach(() => {
  opened = []
  storage.clear()
  storage.set(subAppStorageKeys.siblingJump, earlier)
  restores.push(
    standIn('app', { launchText: () => launched, clearLaunchText: () => void (launched = '') }),
    standIn('pages', { relaunch: async (url: string) => (opened.push(url), { ok: true }) }),
  )
})
// `splice` empties the list as it hands the functions out, so none runs again after the next test.
afterEach(() => restores.splice(0).forEach(restore => restore()))

const follow = 'ivorane://?pathType=follow&oppId=1&cusId=2'
const stored = (page: string) =>
  JSON.stringify({ path: `/qvapp-vrz/qvappPage/pages/${page}/index`, oppId: '1', cusId: '2' })

it.each([
  ['a follow-up', follow, 'ZYGW', stored('visitorFollowUp'), true],
  ['a customer', follow.replace('follow', 'detail'), 'ZYGW', stored('clienteleEdit'), true],
  ['no customer id', 'ivorane://?pathType=detail&oppId=1', 'ZYGW', earlier, false],
  ['another role', follow, 'XSJL', earlier, false],
])('takes over %s from the sibling app', async (_, text, currentRoleCode, request, isTaken) => {
  launched = text
  saveAuthConfig({ user: { currentRoleCode } as SessionUser })
  await appJump()
  expect(storage.get(subAppStorageKeys.siblingJump)).toBe(request)
  expect([opened.length, launched]).toEqual(isTaken ? [1, ''] : [0, text])
})
