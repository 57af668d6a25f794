/*
 * Checks the notes in the people picker: two of three members share a name and get their phone
 * numbers, and the one who is also a collaborator has the right put before the number.
 */
import { expect, it } from 'vitest'
import { normalizeProjectMemberGroups, pickable } from './projectMembers'

it('shows the phone numbers of colleagues who share a name, beside the right that one of them has', () => {
  const userInfo = [
    { id: '1', name: '方小满', phone: '13800000013' },
    { id: '2', name: '方小满', phone: '13800000061' },
    { id: '3', name: '许诺', phone: '13800000001' },
  ]
  const groups = normalizeProjectMemberGroups([{ roleName: '置业顾问', userInfo }])
  const [{ children }] = pickable(groups, [{ id: '70', userId: '2', name: '方小满', authority: 'EDIT' }])
  expect(children.map(({ note }) => note)).toEqual([
    '138 0000 0013',
    '已授予编辑权限 · 138 0000 0061',
    undefined,
  ])
})
