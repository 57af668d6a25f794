import { beforeEach, expect, it, vi } from 'vitest'
import type { Reason } from './phone'

let log: typeof import('./log')
let phoneError: (reason: Reason) => Error
let sent: import('./log').ErrorReport[]

beforeEach(async () => {
  vi.resetModules()
  log = await import('./log')
  const { PhoneError } = await import('./phone')
  phoneError = reason => new PhoneError(reason, '无权限', 12)
  sent = []
  log.sendReportsBy(report => void sent.push(report))
})
const lastLine = () => {
  log.sendFault('ask for the lines', new Error())
  return sent.at(-1)!.lines.split('\n').at(-1)!.replace(/^\S+ /, '')
}

it.each([
  [
    { id: 7, phone: 13800138000, name: '林晓', token: 't', notes: ['a'], owner: {} },
    'id=7 phone=*** name=… token=*** notes=[1] owner={…}',
  ],
  [{ code: '500', msg: '林晓已被跟进', data: { name: '林晓' } }, 'code 500 …'],
  [{ code: 'BLE_TIMEOUT', message: 'no answer' }, 'code BLE_TIMEOUT …'],
  ['she wants three rooms', '…'],
  [undefined, ''],
])('writes %o as "%s"', (value, line) => {
  log.logNote('about', value)
  expect(lastLine()).toBe(`about ${line}`.trim())
})

it('sends a fault once, with its place and the lines before it', () => {
  log.logNote('opened', { id: 7 })
  const fault = (id: number) => log.reportError('list', new TypeError(`no row ${id}`))
  for (const id of [1, 2, 3]) fault(id)
  expect(sent).toHaveLength(1)
  expect(sent[0]).toMatchObject({ message: 'list: TypeError: no row 1' })
  expect(sent[0].stack).toMatch(/log\.test\.ts:\d+/)
  expect(sent[0].lines).toMatch(/opened id=7\n.*list TypeError: no row 1$/)
})

it('sends no refusal, of a server or of the phone', () => {
  log.reportError('work', { code: '500', msg: '不行' })
  log.reportError('work', phoneError('denied'))
  log.reportError('work', new DOMException('play() needs a tap', 'NotAllowedError'))
  log.reportError('work', new DOMException('The phone is full', 'QuotaExceededError'))
  expect(sent).toEqual([])
  log.reportError('work', phoneError('failed'))
  expect(sent).toMatchObject([
    { message: 'work: PhoneError failed 12: …', lines: expect.stringContaining('denied 12') },
  ])
})

it('judges an error by what caused it', () => {
  const fail = (cause: unknown) => log.reportError('work', new Error('提交失败', { cause }))
  for (const cause of [{ code: '500', msg: '不行' }, 404, phoneError('offline')]) fail(cause)
  expect(sent).toEqual([])
  fail(new TypeError('no row'))
  expect(sent).toHaveLength(1)
})

it('keeps the message out of the stack, and sends uncaught faults after any number of caught ones', () => {
  for (const letter of 'abcdefghijklmnopqrstuvwxyz')
    log.reportError(letter, new Error('she came at 10:20:30'))
  expect(sent).toHaveLength(20)
  log.sendFault('uncaught', new Error())
  expect(sent).toHaveLength(21)
  expect(sent[0].stack).not.toContain('she came')
})

it('neither floods the server nor runs in a circle when sending fails', () => {
  let calls = 0
  log.sendReportsBy(() => log.reportError('report', new Error(`attempt ${'i'.repeat(calls++)}`)))
  log.reportError('work', new Error('first'))
  expect(calls).toBeLessThanOrEqual(20)
})
