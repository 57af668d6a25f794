/*
 * Feeds the picker one record in each of two naming schemes, with the id once as a string and once
 * as a number, and expects the same person from both.
 */
import { afterAll, expect, it } from 'vitest'
import { useBackend } from '@/qv-base/testing/backend'
import { useStaffPicker } from './useStaffPicker'

const backend = useBackend()
afterAll(backend.end)

const avatar = { url: '/face.png' }
it.each([
  { userId: '7', userName: '许诺', avatarFileId: avatar },
  { id: 7, name: '许诺', avatar },
])('reads the people of the list whichever way the server names them', async person => {
  // Set inside the test because each case needs its own single-person page.
  backend.answers['POST /customer/staff/page'] = { data: { content: [person], total: 1 } }
  const { loadStaff, staffList } = useStaffPicker()
  await loadStaff(true)
  expect(staffList.value).toMatchObject([{ userId: '7', userName: '许诺', avatar }])
})
