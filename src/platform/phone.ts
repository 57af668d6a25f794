import type { BackPanel } from './backPanel'
import type { Badge } from './badge'
import type { ChatAccount, ChatClient } from './chat'
import type { FileInfo } from './files'
import type { AndroidPermission, GrantState } from './permissions'
import type { PushPlugin, PushTap } from './push'

/**
 * `?phone=b` in the address makes a window a second phone, with values, files and an id of its own. There is no
 * `location` in tests of the back end.
 */
export const phoneName = (new URLSearchParams(globalThis.location?.search).get('phone') ?? '').replace(
  /[^\w-]/g,
  '',
)

export type Reason =
  'notAvailable' | 'refused' | 'cancelled' | 'denied' | 'notFound' | 'timeout' | 'offline' | 'busy' | 'failed'

export class PhoneError extends Error {
  constructor(
    readonly reason: Reason,
    message: string,
    readonly code: number | string = 0,
    readonly data: unknown = undefined,
  ) {
    super(message)
    this.name = 'PhoneError'
  }
  get errMsg(): string {
    return this.message
  }
  get errCode(): number | string {
    return this.code
  }
  get errorCode(): number | string {
    return this.code
  }
}

const reasonOfBrowserError: Record<string, Reason> = {
  NotAllowedError: 'denied',
  SecurityError: 'denied',
  NotFoundError: 'notFound',
  NotSupportedError: 'notAvailable',
  AbortError: 'cancelled',
  TimeoutError: 'timeout',
  NetworkError: 'offline',
  NotReadableError: 'busy',
  InvalidStateError: 'busy',
  QuotaExceededError: 'refused',
}

/**
 * Whatever was thrown, as the error that this layer's callers know. A phone shell may throw a plain
 * `{ reason, code, message }`.
 */
export function asPhoneError(thrown: unknown): PhoneError {
  if (thrown instanceof PhoneError) return thrown
  const { name = '', reason, code, message } = Object(thrown) as Partial<PhoneError>
  return new PhoneError(
    reason ?? reasonOfBrowserError[name] ?? 'failed',
    message ?? (typeof thrown === 'string' ? thrown : ''),
    // The browser's own numbers mean nothing to the callers.
    thrown instanceof DOMException ? 0 : (code ?? 0),
    thrown,
  )
}

/**
 * What a phone shell offers as `window.phoneShell`; `docs/phone-shell.md` says how. It may leave out any function: then
 * the browser's is called.
 */
export interface PhoneShell {
  /** Links and badge tags. */
  app: {
    launchText(): string
    clearLaunchText(): void
    onNewIntent(hook: () => void): () => void
  }
  backPanel: BackPanel
  badge: Badge
  bluetooth: { bluetoothState(): Promise<{ available: boolean }> }
  chat: { signInToChat(account: ChatAccount): Promise<ChatClient> }
  /** The back panel's recordings lie in `_doc/badge`. */
  files: {
    fileInfo(path: string): Promise<FileInfo>
    readFile(path: string, from?: number, to?: number): Promise<Blob>
    removeFile(path: string): Promise<boolean>
    filesIn(folder: string): Promise<FileInfo[]>
  }
  permissions: {
    /** Of the microphone and the camera; `denied` once the system no longer asks. All others stay with the browser. */
    permissionState(name: AndroidPermission): Promise<GrantState>
    notificationsAllowed(): Promise<boolean>
    openSettings(screen: 'app' | 'notifications' | 'bluetooth'): Promise<void>
  }
  push: {
    onPushTapped(hear: (tap: PushTap) => void): void
    pushPlugin(id: string): PushPlugin | null
  }
  scan: { scanCode(): Promise<string> }
  speech: {
    /** Settles when it listens. Call `heard` for each piece, and `ended` when it no longer listens. */
    startSpeech(
      options: { lang?: string; continuous?: boolean; punctuation?: boolean },
      heard: (text: string, isFinal?: boolean) => void,
      ended: () => void,
    ): Promise<void>
    stopSpeech(): void
  }
  /** Any other module of this folder, by the name that it gives to `facility`. */
  [module: string]: object
}

type Functions = Record<string, unknown>
type AnyFunction = (...args: any[]) => any
/** Sees a call before anybody answers it. `go` goes on with it. */
export type CallWatcher = (call: string, args: unknown[], go: () => unknown) => unknown

const standIns = new Map<string, Functions>()
const simulated = new Map<string, Functions>()
let watcher: CallWatcher | undefined

const shell = () => (globalThis as { phoneShell?: Record<string, Functions> }).phoneShell
/** The app runs in a phone shell, not in a browser. */
export const inShell = Boolean(shell())
export const shellBrings = (module: keyof PhoneShell): boolean => Boolean(shell()?.[module])

const isPromise = (value: unknown): value is Promise<unknown> =>
  typeof (value as Promise<unknown> | null)?.then === 'function'
const isMissing = (thrown: unknown) => thrown instanceof PhoneError && thrown.reason === 'notAvailable'

function answer(
  module: string,
  name: string,
  functions: Record<string, AnyFunction>,
  args: unknown[],
): unknown {
  const replaced = standIns.get(module)?.[name] ?? shell()?.[module]?.[name]
  // Through `this`, a shell's function can call the browser's.
  if (typeof replaced === 'function') return replaced.apply(functions, args)
  const instead = simulated.get(module)?.[name] as AnyFunction | undefined
  const orElse = (thrown: unknown) => {
    if (instead && isMissing(thrown)) return instead(...args)
    throw thrown
  }
  try {
    const result = functions[name](...args)
    return instead && isPromise(result) ? result.then(undefined, orElse) : result
  } catch (thrown) {
    return orElse(thrown)
  }
}

/**
 * Makes the functions of a module of the phone. A call goes to the first that offers the function: a test's
 * stand-in, the phone shell, the browser (the function given here) and, where the browser's answer is
 * `notAvailable`, the simulated phone.
 */
export function facility<M extends string, T extends PhoneShell[M]>(module: M, functions: T): T {
  const made = {} as T
  for (const [name, property] of Object.entries(Object.getOwnPropertyDescriptors(functions))) {
    if (typeof property.value !== 'function') {
      Object.defineProperty(made, name, {
        enumerable: true,
        get: () => functions[name as keyof T],
        set: value => void (functions[name as keyof T] = value),
      })
      continue
    }
    const call = (...args: unknown[]) => {
      const go = () => answer(module, name, functions as Record<string, AnyFunction>, args)
      const result = watcher ? watcher(`${module}.${name}`, args, go) : go()
      return isPromise(result)
        ? result.then(undefined, thrown => Promise.reject(asPhoneError(thrown)))
        : result
    }
    Object.defineProperty(made, name, { enumerable: true, value: call })
  }
  return made
}

/** For tests: replaces some functions of a module, and returns a function that restores them. */
export function standIn(module: string, functions: Record<string, unknown>): () => void {
  const before = standIns.get(module)
  standIns.set(module, { ...before, ...functions })
  return () => void (before ? standIns.set(module, before) : standIns.delete(module))
}

/** For the simulated phone: what it offers where the browser lacks something. */
export function simulate(module: string, functions: Record<string, unknown>): void {
  simulated.set(module, { ...simulated.get(module), ...functions })
}

/** For the simulated phone: its log, its faults and delays, and what it lays over the browser's own answers. */
export function watchCalls(watch: CallWatcher | undefined): void {
  watcher = watch
}
