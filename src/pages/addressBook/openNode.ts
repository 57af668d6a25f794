/*
 * Opens the page that belongs to a contact: organisations lead to the department page, every other
 * node to its user's page.
 */
import type { ContactNode } from '@/api/contactsApi'
import { openPage, pageUrl } from '@/platform/pages'

export const openDepartment = (id: unknown) => openPage(pageUrl('/pages/addressBook/addressDetail', { id }))

export const openNode = (node: ContactNode) =>
  node.type === 'org'
    ? openDepartment(node.id)
    : openPage(pageUrl('/pages/addressBook/userDetail', { userId: node.user?.id }))
