/** Who may refuse a move, and who hears of it. */
import { PhoneError } from '../phone'
import { isPage } from './routes'
import { safely, stack } from './stack'
import { splitUrl } from './query'

type MoveName = 'navigateTo' | 'redirectTo' | 'switchTab' | 'navigateBack' | 'reLaunch'
export interface Move {
  name: MoveName
  url?: string
  delta?: number
  /** The URL is a link from outside the app: typed, followed in the browser, or handed over by another app. */
  isLink?: boolean
}
interface Guard {
  before?(move: Move): boolean | void
  after?(move: Move): void
}
const guards = new Map<string, Guard>()

/** `before` answers at once; false refuses the move. A second guard of the same id replaces the first. */
export function guardMoves(id: string, guard: Guard): void {
  guards.set(id, guard)
}

export function askGuards(move: Move): void {
  for (const guard of guards.values())
    if (safely(() => guard.before?.(move)) === false)
      throw new PhoneError('refused', `${move.name}:fail refused`)
}

export function tellGuards(move: Move): void {
  for (const guard of guards.values()) safely(() => guard.after?.(move))
}

/** Throws when the move is impossible or refused. */
export function admit(move: Move): void {
  const { name, url, delta } = move
  if (url !== undefined && !isPage(splitUrl(url).route))
    throw new PhoneError('notFound', `${name}:fail page "${url}" is not found`)
  if (delta !== undefined && stack.length < 2) throw new PhoneError('notFound', `${name}:fail no page below`)
  askGuards(move)
}
