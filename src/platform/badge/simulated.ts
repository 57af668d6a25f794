import { reactive, watch } from 'vue'
import { simulate } from '../phone'
import { settings } from '../simulator/state'
import { phoneFacts } from '../storage'
import { simulatedBadge, type BadgeWorld } from './library'
import { keepRecordings } from './recordings'

const badges = () => settings.devices.filter(({ kind }) => kind === 'badge')

/** Badges keep their settings while the phone restarts. */
const configs = reactive<BadgeWorld['configs']>(phoneFacts.get('badges') ?? {})
watch(configs, () => phoneFacts.set('badges', configs), { deep: true })

const library = simulatedBadge({ badges, isBluetoothOn: () => settings.bluetooth, configs })
simulate('badge', { ...library })
export const connectedBadge = library.connected

keepRecordings(badges)
watch(() => [settings.bluetooth, ...badges().map(({ near, battery }) => near && battery > 0)], library.look)
