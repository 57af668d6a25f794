import { events } from '@/platform/events'
import { signOut } from './utils/signOut'

events.on('sessionExpired', reason => void signOut({ expired: true, reason }))
