import { openPage, pageUrl } from '@/platform/pages'

/** Opens a colleague's page. True when it opened: the tap is then used up. */
export async function openStaffDetail(userId: unknown): Promise<boolean> {
  if (!userId) return false
  const url = pageUrl('/qvapp-sales-center/pages/staff/detail/index', { targetUserId: userId })
  return (await openPage(url)).ok
}
