/*
 * Checks how chosen tree nodes become the members of a group chat and how the group gets its name,
 * on small trees built with `user` and `org`.
 */
import { expect, it } from 'vitest'
import type { ContactNode } from '@/api/contactsApi'
import { formatGroupName, memberEntries, memberNodes } from './memberChoice'

const user = (id: string, imAccId: string): ContactNode => ({
  id,
  type: 'user',
  user: { id, name: id, imAccId },
})
const org = (...subNodes: ContactNode[]): ContactNode => ({ type: 'org', subNodes })

it('sends each account once, numeric ones first, and tells members from newcomers', () => {
  const [member, newcomer] = [user('a', 'im_a'), user('b', 'im_b')]
  const team = org(member, org(newcomer, user('c', ''), user('d', '7')))
  // The same account appears twice in the tree, but only its first node counts as a member. Of the
  // others, c has no account and is left out, and 7 leads because objects list integer-like keys
  // first.
  const members = memberNodes(org(team, user('a', 'im_a')), ['im_a'])
  expect([...members]).toHaveLength(1)
  expect(memberEntries([newcomer, team], members).map(one => [one.userID, one.disabled])).toEqual([
    ['7', false],
    ['im_b', false],
    ['im_a', true],
  ])
})

it.each([
  [['张三', '李四', '赵六'], '张三李四王五的群聊'],
  [['王五', '张三', '李四'], '张三李四王五的群聊'],
  [['张三三', '李四四'], '张三三李四四的群聊'],
  [['Amy', '欧阳娜娜'], 'Amy欧阳娜娜王的群聊'],
])('names a group of %j', (names, expected) => {
  expect(
    formatGroupName(
      names.map(name => ({ name })),
      '王五',
    ),
  ).toBe(expected)
})
