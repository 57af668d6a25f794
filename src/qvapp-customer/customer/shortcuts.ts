import { entrancePicture } from '@/components/workbench/pinned/grid'
import type { PinnedEntrance } from '@/services/top-trance'
import { defFaces } from '@/utils/pictures'
import type { HeaderShortcut } from './components/WorkbenchListHeader.vue'

/** Pinned entrances as the header shows them; a customer without a picture has a face. */
export const entranceShortcuts = (pins: readonly PinnedEntrance[]): HeaderShortcut[] =>
  pins.map((pin, index) => ({
    key: pin.id ?? String(index),
    label: pin.name,
    iconUrl: entrancePicture(pin) ?? (pin.type === 'CUSTOMER' ? defFaces[0] : 'grid'),
    entrance: pin,
  }))
