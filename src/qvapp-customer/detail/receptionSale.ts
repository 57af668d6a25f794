/*
 * Types what the reception page is opened with and converts a person between the two shapes used
 * for staff, in either direction.
 */
import type { CommunicationUser } from '@/api/communicationApi'
import type { StaffRow } from '@/api/consultantApi'

/** What the opener of the page hands over as "receptionSaleData". */
export interface ReceptionSaleData {
  userInfo?: CommunicationUser
  trackId?: string
  trackType?: string
}

declare module '@/platform/events' {
  interface Events {
    receptionSaleData: ReceptionSaleData
  }
}

export const asCommunicationUser = ({
  userId,
  userName,
  roleName,
  avatarFileId,
}: StaffRow): CommunicationUser => ({
  userId,
  userName,
  roleName,
  avatar: avatarFileId?.url ?? '',
})

/**
 * A missing id or name becomes an empty string, and an avatar given as text is wrapped in an
 * object.
 */
export const asStaffRow = ({ userId, userName, roleName, avatar }: CommunicationUser): StaffRow => ({
  userId: String(userId ?? ''),
  userName: userName ?? '',
  roleName,
  avatarFileId: typeof avatar === 'string' ? { url: avatar } : avatar,
})

/**
 * People without an id are left out.
 */
export const idsOf = (users: readonly { userId?: unknown }[]) =>
  users.map(({ userId }) => String(userId ?? '')).filter(Boolean)
