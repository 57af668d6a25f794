import { onAppShow } from '@/platform/app'
import { noteDay, watchMidnight } from './today'

// A phone stops timers while the app is in the background.
onAppShow(noteDay)
watchMidnight()
