import { vrzEndpoint, vrzServicePrefixes } from '@/qvapp-vrz/util/request'

const { sale } = vrzServicePrefixes

export const pushDeviceApi = {
  jiguangDeviceOnline: vrzEndpoint<unknown, { registrationId: string }>(
    'POST',
    `${sale}/push/v1/device-online`,
  ),
}
