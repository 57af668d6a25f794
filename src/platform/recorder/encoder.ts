import { whenQuiet } from '../app'
import { PhoneError } from '../phone'
import { onNetworkChange } from '../system'

/** ms that a start waits for the encoder. The sound is kept meanwhile, but the user doesn't see that it records. */
const longestWait = 4000
/** The message of a start that failed because the encoder could not be loaded. */
export const needsNetwork = '网络不可用，请联网后重试'
const missing = () => new PhoneError('offline', needsNetwork)

let encoder: Promise<Worker> | undefined

/** One worker encodes all recordings and keeps running, because a new one could not load without a network. */
function load(): Promise<Worker> {
  encoder ??= new Promise<Worker>((resolve, reject) => {
    const worker = new Worker(new URL('./encoder.worker.ts', import.meta.url), { type: 'module' })
    worker.addEventListener('message', () => resolve(worker), { once: true })
    worker.addEventListener('error', () => reject(missing()), { once: true })
  }).catch(thrown => {
    encoder = undefined
    throw thrown
  })
  return encoder
}

export function loadEncoder(): Promise<Worker> {
  let timer: ReturnType<typeof setTimeout>
  const limit = new Promise<never>((_, reject) => {
    timer = setTimeout(() => reject(missing()), longestWait)
  })
  return Promise.race([load(), limit]).finally(() => clearTimeout(timer))
}

/** Loads the encoder before anybody records, and tries again when the network is back. */
export function fetchEncoder(): void {
  const tryToLoad = () => void load().catch(() => {})
  void whenQuiet().then(tryToLoad)
  onNetworkChange(({ connected }) => connected && tryToLoad())
}
