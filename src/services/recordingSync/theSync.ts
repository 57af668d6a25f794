import { qixDeviceStore } from '@/stores/qixDevice'
import { qixRecordingSync } from '@/stores/qixRecordingSync'
import { createSync } from './createSync'
import { realPhone } from './realPhone'
import type { Sync } from './sync'

let made: Sync | undefined

/** There is one for the whole run of the app. */
export const theSync = () => (made ??= createSync(realPhone, qixRecordingSync(), qixDeviceStore()))
