import { store } from './files/store'
import { reportError } from './log'
import { facility, PhoneError, phoneName } from './phone'

const prefix = `app${phoneName && `.${phoneName}`}:`
const factPrefix = `phone${phoneName && `.${phoneName}`}:`
const pause = 1000

/** By the key in the browser's storage. */
const waiting = new Map<string, () => unknown>()
let timer: ReturnType<typeof setTimeout> | undefined
let clearing: { clear?(): void; clearAsync?(): Promise<void> } = {}

function guarded<T>(work: () => T): T {
  try {
    return work()
  } catch (thrown) {
    const full = thrown instanceof DOMException && thrown.name === 'QuotaExceededError'
    throw full
      ? new PhoneError('refused', '手机存储空间不足')
      : new PhoneError('failed', '手机存储不可用', 0, thrown)
  }
}

function parse(text: string | null) {
  if (text === null) return undefined
  try {
    return JSON.parse(text)
  } catch {
    return undefined
  }
}

function write(key: string, value: unknown) {
  const text = JSON.stringify(value)
  guarded(() => (text === undefined ? localStorage.removeItem(key) : localStorage.setItem(key, text)))
}

function read(key: string) {
  const late = waiting.get(key)
  return late ? parse(JSON.stringify(late()) ?? null) : parse(guarded(() => localStorage.getItem(key)))
}

/** When the storage is full, the value is kept in memory, and the next `flush` tries to store it again. */
function writeOrKeep(key: string, value: unknown) {
  waiting.delete(key)
  try {
    write(key, value)
    if (isReserveUsed) keepReserve()
  } catch (thrown) {
    reportError('value kept in memory', thrown, key)
    waiting.set(key, () => value)
  }
}

const isOfApp = (key: string) => key.startsWith(prefix)
const storedKeys = () => guarded(() => Object.keys(localStorage).filter(isOfApp))
const waitingKeys = () => [...waiting.keys()].filter(isOfApp)

function flush() {
  clearTimeout(timer)
  timer = undefined
  const due = [...waiting]
  waiting.clear()
  for (const [key, value] of due) {
    try {
      write(key, value())
    } catch (thrown) {
      reportError('value not stored', thrown, key)
      // The value still holds in this run, and the next write tries again.
      waiting.set(key, value)
    }
  }
}

function clear() {
  for (const key of waitingKeys()) waiting.delete(key)
  for (const key of storedKeys()) guarded(() => localStorage.removeItem(key))
}

export const storage = facility('storage', {
  get<T = any>(key: string): T | undefined {
    return read(prefix + key)
  },
  set(key: string, value: unknown): void {
    writeOrKeep(prefix + key, value)
  },
  /** For what changes all the time: asks for the value and writes it at most once a second, and when the app hides. */
  setSoon(key: string, value: () => unknown): void {
    waiting.set(prefix + key, value)
    timer ??= setTimeout(flush, pause)
  },
  flush,
  remove(key: string): void {
    waiting.delete(prefix + key)
    guarded(() => localStorage.removeItem(prefix + key))
  },
  keys(): string[] {
    return [...new Set([...storedKeys(), ...waitingKeys()])].map(key => key.slice(prefix.length))
  },
  clear(): void {
    clearing.clear ? clearing.clear() : clear()
  },
  async clearAsync(): Promise<void> {
    await (clearing.clearAsync ? clearing.clearAsync() : clear())
  },
})

/** Puts other clearing functions in place for everybody (they keep what must stay). */
export function replaceClearing(by: { clear?(): void; clearAsync?(): Promise<void> }): void {
  clearing = { ...clearing, ...by }
}

/** Room that the app's own values cannot take: the phone's facts say where the last recording is. */
const reserveKey = `${factPrefix}reserve`
let isReserveUsed = false
function keepReserve() {
  try {
    if (!localStorage.getItem(reserveKey)) localStorage.setItem(reserveKey, '0'.repeat(8192))
    isReserveUsed = false
  } catch {}
}
keepReserve()

/**
 * The browser writes its storage to the disk up to a minute late. A phone that ends the whole browser takes that minute
 * along, and with it the note of a recording whose file is there. So a copy of the phone's facts is a file as well.
 */
const copyPath = '_doc/phone/facts.json'
/** Earlier versions kept the copy here. Remove this once no phone runs them. */
const formerCopyPath = '_doc/facts.json'
/** How often the facts have changed. */
const countKey = `${factPrefix}count`
const factKeys = () =>
  Object.keys(localStorage).filter(key => key.startsWith(factPrefix) && key !== reserveKey)

async function restoreFacts() {
  const file = await store.read(copyPath).catch(() => store.read(formerCopyPath))
  const copy = JSON.parse(await file.text()) as Record<string, string>
  if (!(Number(copy[countKey]) > Number(localStorage.getItem(countKey)))) return
  for (const key of factKeys()) localStorage.removeItem(key)
  // The file may come from elsewhere.
  for (const key in copy) if (key.startsWith(factPrefix)) localStorage.setItem(key, copy[key])
}
/** Nothing can be restored at the first start, nor in browsers that keep no files. */
export const factsRestored = restoreFacts().catch(() => {})

/** Changes of the same moment go into one copy. */
let copying: Promise<void> | undefined
async function copyFacts() {
  copying = undefined
  localStorage.setItem(countKey, String(Number(localStorage.getItem(countKey)) + 1))
  const facts = factKeys().map(key => [key, localStorage.getItem(key)])
  await store.write(copyPath, new Blob([JSON.stringify(Object.fromEntries(facts))]), '')
}

/** What belongs to the phone and not to the app: no clearing touches it, and a full storage does not keep it out. */
export const phoneFacts = {
  get: <T>(key: string): T | undefined => read(factPrefix + key),
  set(key: string, value: unknown): void {
    copying ??= factsRestored.then(copyFacts).catch(() => {})
    waiting.delete(factPrefix + key)
    try {
      write(factPrefix + key, value)
    } catch {
      isReserveUsed = true
      guarded(() => localStorage.removeItem(reserveKey))
      writeOrKeep(factPrefix + key, value)
    }
  },
}

// On the window, so that it runs after the app's own hide hooks, which listen on the document.
addEventListener('pagehide', flush)
addEventListener('visibilitychange', () => document.hidden && flush())
