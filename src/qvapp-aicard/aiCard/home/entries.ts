/*
 * Holds the entrances of the badge home and picks those to show. An entry has to pass two
 * independent checks: the user's right, if it names one, and the server's consent, if its id asks
 * for one. Filtering keeps the order of the table.
 */
import { checkCardPermission } from '@/utils/cardPermission'

export interface CardHomeEntry {
  /**
   * Also the key under which `visibleEntries` looks up the server's consent, so it has to be
   * unique.
   */
  id: number
  text: string
  /** A route, or the action "phoneRecord". */
  path: string
  icon: string
  /** Absent where only the server's own check decides. */
  right?: string
}

export const PHONE_RECORD = 5
const GOLDEN_SQUARE = 10

// prettier-ignore
const cardHomeEntries: CardHomeEntry[] = [
  { id: 2, text: '录音文件', path: '/qvapp-aicard/resouce/index', icon: 'headphones', right: 'app:av:audio' },
  { id: 3, text: '范文学习', path: '/qvapp-aicard/essay/essayList', icon: 'book', right: 'app:av:modelessay:study' },
  { id: 4, text: '控制台', path: '/qvapp-aicard/control/index', icon: 'template', right: 'app:av:console' },
  { id: PHONE_RECORD, text: '手机录音', path: 'phoneRecord', icon: 'mobile', right: 'app:av:record' },
  { id: 6, text: '分享', path: '/qvapp-aicard/voiceShareList/index', icon: 'share', right: 'app:av:audio:share' },
  { id: 7, text: '说辞中心', path: '/qvapp-aicard/marketing/list', icon: 'chat', right: '@app:av:op:rhetoric' },
  { id: 8, text: '录音', path: '/qvapp-aicard/receive/index', icon: 'microphone', right: 'app:av:visit:start-echo' },
  { id: 9, text: 'AI接待助理', path: '/pages/ai-receptionist/index', icon: 'sparkles', right: 'app:av:visit:ai-receptionist' },
  { id: GOLDEN_SQUARE, text: '金句广场', path: '/qvapp-aicard/goldenScript/manager-golden-script', icon: 'quote' },
]

/**
 * Without phone audio support entry 5 is left out even for a user who holds its right; entry 10
 * names no right and depends on `hasGoldenSquare` alone.
 */
export function visibleEntries(server: { supportPhoneAudio: boolean; hasGoldenSquare: boolean }) {
  const checks: Record<number, boolean> = {
    [PHONE_RECORD]: server.supportPhoneAudio,
    [GOLDEN_SQUARE]: server.hasGoldenSquare,
  }
  // An id without a server check yields undefined and passes through `?? true`, while an explicit
  // false still blocks.
  return cardHomeEntries.filter(
    ({ id, right }) => (!right || checkCardPermission(right)) && (checks[id] ?? true),
  )
}
