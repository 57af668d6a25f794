/*
 * Checks the order in which a display name is chosen, down to the empty string.
 */
import { afterEach, expect, it } from 'vitest'
import { clearStorage, setPhoneCustomizedSync } from '@/qv-base/utils/store'
import { imDisplayName } from './conversationProfile'

afterEach(clearStorage)

it('prefers the name that the user gave, unless it is blank', () => {
  // The dot belongs to the key 'a.b'. The blank name trims to '' and gives way to the next one.
  setPhoneCustomizedSync({ phone: { im: { 'a.b': { name: ' 老许 ' }, c: { name: '  ' } } } })
  expect(imDisplayName({ userID: 'a.b', nick: '许诺' })).toBe('老许')
  expect(imDisplayName({ from: 'c', name: '沈岚', nick: 'x' })).toBe('沈岚')
  expect(imDisplayName({ nick: '周琪' })).toBe('周琪')
  expect(imDisplayName()).toBe('')
})
