/*
 * Reports the device's push registration id to the sale service in one POST.
 */
import { vrzEndpoint, vrzServicePrefixes } from '@/vorenza/qv-base/http/request'

const { sale } = vrzServicePrefixes

export const pushDeviceApi = {
  jiguangDeviceOnline: vrzEndpoint<unknown, { registrationId: string }>(
    'POST',
    `${sale}/push/v1/device-online`,
  ),
}
