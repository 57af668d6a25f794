import { type SimulatedDevice, sampleDevices } from '@/platform/simulator/devices'

/** Who wears which recording device; those that nobody wears can be bound. */
const wearers: Record<string, string> = {
  HB24010017: '9001',
  MG23081506: '9013',
  HB24010018: '9014',
  QX25030021: '9011',
}

export interface BoundDevice extends Pick<
  SimulatedDevice,
  'kind' | 'maker' | 'sn' | 'mac' | 'name' | 'version'
> {
  /** Empty when nobody wears it. */
  userId: string
  estateId: string
}

const all: BoundDevice[] = sampleDevices.map(({ kind, maker, sn, mac, name, version }) => ({
  kind,
  maker,
  sn,
  mac,
  name,
  version,
  userId: wearers[sn] ?? '',
  estateId: '1101',
}))

export const devices = {
  all,
  find: (sn: unknown) => all.find(device => device.sn === String(sn)),
  ofUser: (userId: string) => all.find(device => device.userId === userId),
}
