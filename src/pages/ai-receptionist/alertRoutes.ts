/*
 * Builds the routes from an alert to its recording and to its customer. Both pass the customer's
 * `vorId`, not `customer.id`, and leave it undefined when there is no customer.
 */
import { pageUrl } from '@/platform/pages'
import { buildVoiceDetailRoute } from '@/utils/voiceDetailRoute'
import type { ReceptionAlert } from './api'

export const alertRecordingRoute = ({ visit, customer }: ReceptionAlert, needCustomerAuth = false) =>
  buildVoiceDetailRoute({
    sourceType: 4,
    visitId: visit.id,
    virtualId: visit.virtualId,
    vorId: customer?.vorId,
    needCustomerAuth: needCustomerAuth ? 1 : 0,
  })

export const alertCustomerRoute = ({ customer }: ReceptionAlert) =>
  pageUrl('/qvapp-customer/detail/index', { id: customer?.vorId, sourceType: 'LIST' })
