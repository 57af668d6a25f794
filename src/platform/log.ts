/* eslint-disable no-console */
/**
 * Logs to the console in development, and always keeps the last lines. An error report contains them masked.
 * `about` is not masked, so it must be a fixed text. Pass values as further arguments.
 */
import { maskPersonal, maskSecrets } from './mask'
import { asPhoneError, PhoneError } from './phone'

export interface ErrorReport {
  message: string
  /** Empty when something else than an `Error` was thrown. */
  stack: string
  /** The log before it. */
  lines: string
}

const mostLines = 50
const mostFields = 8
const mostFrames = 12
/** Of caught errors, for each start of the app. */
const mostReports = 20

/** Most lines are never sent, so a function masks its line only when a report needs it. */
const lines: (string | (() => string))[] = []
const reported = new Set<string>()
let isSilent = false
let sendReport: ((report: ErrorReport) => void) | undefined

/** A value without personal data. Lists, nested records and sentences may hold any, so only their kind is kept. */
function describe(value: unknown, isInside = false): string {
  if (value instanceof Error) {
    const { reason, code } = value as Partial<PhoneError>
    const line = maskPersonal(`${[value.name, reason, code].filter(Boolean).join(' ')}: ${value.message}`)
    const origin = originOf(value)
    return origin === value ? line : `${line} < ${describe(origin)}`
  }
  if (typeof value === 'string') return /\s/.test(value.trim()) ? '…' : maskPersonal(value)
  if (typeof value !== 'object' || value === null) return maskPersonal(String(value))
  if (Array.isArray(value)) return `[${value.length}]`
  if (isInside) return '{…}'
  const { code, msg, message = msg } = value as { code?: unknown; msg?: unknown; message?: unknown }
  // The code of a failure is no secret.
  if (code !== undefined && message !== undefined) return `code ${code} ${describe(message)}`.trim()
  const fields = Object.entries(value).slice(0, mostFields)
  return maskPersonal(fields.map(([name, field]) => `${name}=${describe(field, true)}`).join(' '))
}

function write(level: 'debug' | 'warn' | 'error', about: string, details: unknown[], ...failure: unknown[]) {
  // Masking the failure would hide its code.
  if (!isSilent) console[level](about, ...failure, ...maskSecrets(details))
  const time = new Date().toISOString().slice(11, 19)
  const values = [...failure, ...details].filter(value => value !== undefined)
  const line = () => [time, about, ...values.map(value => describe(value))].join(' ')
  // Records are described at once: later they may have changed, and keeping them would fill the memory.
  lines.push(values.some(value => typeof value === 'object') ? line() : line)
  if (lines.length > mostLines) lines.shift()
}

/**
 * A refusal by the user, the phone or a server is no fault, nor is an error with such a `cause`. The app's own
 * refusals are `PhoneError`s too.
 * The HTTP client reports servers that fail.
 */
function isFault(thrown: unknown): boolean {
  if (!(thrown instanceof Error)) return false
  const { reason, cause } = thrown as Partial<PhoneError>
  if (!reason && cause !== undefined) return isFault(cause)
  return (reason ?? asPhoneError(thrown).reason) === 'failed'
}

/** The error that started it. */
function originOf(thrown: unknown): unknown {
  const inner = thrown instanceof PhoneError ? thrown.data : (thrown as Error | undefined)?.cause
  return inner instanceof Error ? originOf(inner) : thrown
}

const framesOf = (thrown: unknown) =>
  (thrown instanceof Error ? (thrown.stack ?? '') : '')
    .split('\n')
    // Not the message, which may end with a time of day.
    .filter(line => /\D:\d+:\d+\)?$/.test(line))
    .slice(0, mostFrames)
    .map(line => line.trim().replace(/https?:\/\/[^/]+/, ''))

/** Sends each fault once. */
export function sendFault(message: string, thrown: unknown): void {
  if (!sendReport) return
  const frames = framesOf(originOf(thrown))
  const fault = `${message.replace(/\d+/g, '#')} ${frames[0]}`
  if (reported.has(fault)) return
  reported.add(fault)
  sendReport({
    message,
    stack: frames.join('\n'),
    lines: lines.map(line => (typeof line === 'string' ? line : line())).join('\n'),
  })
}

/** Logs a failure that the app has caught, and sends it when it is a fault. */
export function reportError(about: string, thrown: unknown, ...details: unknown[]): void {
  const isSent = isFault(thrown)
  write(isSent ? 'error' : 'warn', about, details, thrown)
  if (isSent && reported.size < mostReports) sendFault(`${about}: ${describe(thrown)}`, thrown)
}

/** Logs what may explain a later failure. */
export function logNote(about: string, ...details: unknown[]): void {
  write('debug', about, details)
}

export function sendReportsBy(send: typeof sendReport): void {
  sendReport = send
}

/** Silences libraries too. */
export function silenceConsole(): void {
  isSilent = true
  console.log = console.warn = console.error = () => {}
}
