/*
 * Drives the customer memo through a small Vue app, a fake backend and fake timers, so that delays
 * pass only when a test moves the clock. Each test starts with an empty localStorage and customer
 * 1 mounted, whose stored memo is 旧 with a reminder. The cases follow a text from typing to
 * saving: the order of saves, lost answers, changes made elsewhere, reminders, and texts that wait
 * for a network or for their owner. They judge by the POST bodies that were sent and by what the
 * card shows.
 */
import { createApp } from 'vue'
import dayjs from 'dayjs'
import { afterEach, beforeEach, describe, expect, it, onTestFinished, vi } from 'vitest'
import { events } from '@/platform/events'
import { standIn } from '@/platform/phone'
import { isSaving, savesEnded } from '@/qv-base/sessionWork'
import { useBackend } from '@/qv-base/testing/backend'
import { signOut } from '@/qv-base/utils/signOut'
import * as store from '@/qv-base/utils/store'
import './memo.start'
import { reminderRange, useCustomerMemo } from './useCustomerMemo'

const detail = 'GET /customer/memo/detail/1'
const save = 'POST /customer/memo'
let backend: ReturnType<typeof useBackend>
let card: ReturnType<typeof useCustomerMemo>
let app: ReturnType<typeof createApp> | undefined

/**
 * Unmounts the card before, as leaving a customer does. Mounting runs setup at once, so card is
 * the new one on return.
 */
function openCustomer(vorId = '1') {
  app?.unmount()
  app = createApp({
    setup() {
      card = useCustomerMemo(() => vorId)
      return () => null
    },
  })
  app.mount(document.createElement('div'))
}
beforeEach(() => {
  vi.useFakeTimers()
  localStorage.clear()
  backend = useBackend({ [detail]: { data: { id: '39', memo: '旧', reminderTime: '2027-01-02 10:00:00' } } })
  openCustomer()
})
afterEach(() => {
  app?.unmount()
  app = undefined
  backend.end()
  vi.useRealTimers()
})
/**
 * Takes a POST to any path in the order of sending, so a test that signs out has to pick out the
 * bodies with a memo.
 */
const saved = () => backend.requests.filter(({ method }) => method === 'POST').map(({ data }) => data)

// The start moves up to the next half hour: 14:20 gives 14:30, 14:31 gives 15:00, and 23:45 rolls
// over to midnight of the next day. The end is the last second of the following year.
it.each([
  ['14:20', '2026-12-26 14:30'],
  ['14:31', '2026-12-26 15:00'],
  ['23:45', '2026-12-27 00:00'],
])('offers reminders at %s from %s on', (time, start) => {
  expect(reminderRange(dayjs(`2026-12-26 ${time}`))).toEqual({ start, end: '2027-12-31 23:59:59' })
})

it('saves one after the other, so that the newest text stays', async () => {
  await card.open()
  let answer = (_: object) => {}
  backend.answers[save] = () => new Promise(resolve => (answer = resolve))
  card.memo.remark = '新'
  card.write()
  await vi.advanceTimersByTimeAsync(100)
  card.memo.remark = '新的'
  const closed = card.close()
  await vi.advanceTimersByTimeAsync(100)
  // The first save has no answer yet, so the newer text has to wait although close was called.
  expect(saved()).toMatchObject([{ memo: '新', id: '39' }])
  // Replaced before the first answer is released, so that the save waiting behind it does not hang
  // too.
  backend.answers[save] = {}
  answer({})
  await closed
  expect(saved()).toMatchObject([{ memo: '新' }, { memo: '新的', reminderTime: '2027-01-02 10:00:00' }])
  expect(card.memo.remark).toBe('新的')
})

it("keeps a colleague's text that was written while the memo was open and only its reminder is changed", async () => {
  await card.open()
  // The stored text changes after this card has read 旧. Saving the reminder must carry 周日, or it
  // would undo the colleague's work.
  backend.answers[detail] = { data: { id: '39', memo: '周日', reminderTime: '2027-01-02 10:00:00' } }
  const isSet = card.setReminder('2027-02-03 10:00:00')
  // Most people close the memo at once.
  await Promise.all([isSet, card.close()])
  expect(saved().map(({ memo }) => memo)).not.toContain('旧')
  expect(saved().at(-1)).toMatchObject({ memo: '周日', reminderTime: '2027-02-03 10:00:00' })
  expect(card.memo.remark).toBe('周日')
})

it('takes back a reminder that was not saved, and sends an empty one', async () => {
  await card.open()
  backend.answers[save] = { code: '500' }
  await card.setReminder('')
  expect(card.memo.reminderTime).toBe('2027-01-02 10:00:00')
  backend.answers[save] = {}
  // The server now holds no reminder. The empty string has to be in the request itself, as it is
  // what clears the old one.
  backend.answers[detail] = { data: { id: '39' } }
  await card.setReminder('')
  expect([saved().at(-1).reminderTime, card.memo.reminderTime]).toEqual(['', ''])
})

it('holds a change of project until what was written last is saved', async () => {
  await card.open()
  for (const text of ['周六带', '周六带合同']) {
    card.memo.remark = text
    card.write()
    await vi.advanceTimersByTimeAsync(100)
  }
  // Reads the last request at the moment savesEnded resolves, not after the five seconds, so a
  // promise that resolves before the later text was sent fails the test.
  const savedBefore = savesEnded().then(() => saved().at(-1))
  await vi.advanceTimersByTimeAsync(5000)
  expect(await savedBefore).toMatchObject({ memo: '周六带合同' })
})

it('never writes over a memo that could not be read', async () => {
  backend.answers[detail] = new Error('offline')
  await card.open()
  // After a failed read the card does not know what is stored, so closing must send nothing.
  expect(card.status.value).toBe('failed')
  await card.close()
  expect(saved()).toEqual([])
})

it('brings back a text that could not be saved on closing', async () => {
  await card.open()
  backend.answers[save] = new Error('offline')
  card.memo.remark = '周六带合同'
  await card.close()
  await card.open()
  // The server still answers 旧, so this text can only come from what was kept on the phone.
  expect(card.memo.remark).toBe('周六带合同')
  backend.answers[save] = {}
  await card.close()
  expect(saved().at(-1).memo).toBe('周六带合同')
  // Once the save has succeeded nothing is kept any more, and the fixed answer of the fake backend
  // shows again.
  await card.open()
  expect(card.memo.remark).toBe('旧')
})

// The second column is what the server holds on return, the third what the card must show. 旧 was
// read at first and 周六带 was sent without an answer, so in both cases nobody else has written and
// the unsent text wins. 周日 is neither, so it replaces the unsent text.
it.each([
  ['the memo is as it was', '旧', '周六带合同'],
  ['only an answer was lost', '周六带', '周六带合同'],
  ['another phone has changed it since', '周日', '周日'],
])('after leaving the customer offline, and %s, shows the newest text', async (_, stored, shown) => {
  await card.open()
  backend.answers[save] = new Error('offline')
  card.memo.remark = '周六带'
  await card.saveRemark()
  card.memo.remark = '周六带合同'
  await card.close()

  backend.answers[save] = {}
  backend.answers[detail] = { data: { id: '39', memo: stored } }
  backend.answers['GET /customer/memo/detail/2'] = { data: { memo: '别人' } }
  // A text kept for customer 1 must not turn up under customer 2.
  openCustomer('2')
  await card.open()
  expect(card.memo.remark).toBe('别人')
  openCustomer()
  await card.open()
  expect(card.memo.remark).toBe(shown)
  // From here only closing counts: it sends nothing when the shown text is the stored one, else
  // the kept text once.
  backend.requests.length = 0
  await card.close()
  expect(saved().map(({ vorId, memo }) => [vorId, memo])).toEqual(shown === stored ? [] : [['1', shown]])
})

it('sends nothing when the memo was only read, or a change was taken back', async () => {
  await card.open()
  await card.close()
  await card.open()
  card.memo.remark = '旧的'
  card.memo.remark = '旧'
  // The text is back at 旧 before write is called, so there is no difference to save, even after
  // the delay.
  card.write()
  await vi.advanceTimersByTimeAsync(5000)
  await card.close()
  expect(saved()).toEqual([])
  expect(isSaving()).toBe(false)
})

it('keeps a text that is still on its way when it is opened again', async () => {
  await card.open()
  let answer = (_: object) => {}
  backend.answers[save] = () => new Promise(resolve => (answer = resolve))
  card.memo.remark = '周六带合同'
  void card.close()
  await vi.advanceTimersByTimeAsync(100)
  // The detail still answers 旧 while the save is on its way, so opening must not put that over the
  // typed text.
  const opened = card.open()
  await vi.advanceTimersByTimeAsync(100)
  answer({})
  await opened
  await vi.advanceTimersByTimeAsync(100)
  expect([card.status.value, card.memo.remark]).toEqual(['ready', '周六带合同'])
})

it("leaves a colleague's text alone that was written while the memo was open", async () => {
  await card.open()
  backend.answers[detail] = { data: { id: '39', memo: '周日' } }
  await card.finish()
  await card.close()
  // Bodies without a memo text are left out; what matters is that no request carries one.
  expect([card.memo.remark, saved().filter(({ memo }) => memo)]).toEqual(['周日', []])
})

it('keeps what was typed when its reminder is marked as done', async () => {
  await card.open()
  card.memo.remark = '周六带合同'
  // The server still has 旧 here, and marking the reminder as done must not bring it back over
  // unsaved typing.
  await card.finish()
  expect(card.memo.remark).toBe('周六带合同')
})

it.each([
  ['the first save', '3', save],
  ['the look at what it has stored', '4', 'GET /customer/memo/detail/4'],
])('makes one memo only when the answer to %s is lost', async (_, vorId, lost) => {
  const detail = `GET /customer/memo/detail/${vorId}`
  openCustomer(vorId)
  const memos: { id: string; memo: string }[] = []
  backend.answers[detail] = () => ({ data: memos.at(-1) })
  await card.open()
  // Updates by id and otherwise adds a memo, with ids from 39 on. A repeated save without the id
  // would leave a second entry, which the last expectation catches.
  backend.answers[save] = ({ data }) => {
    const known = memos.find(({ id }) => id === data.id)
    if (known) known.memo = data.memo
    else memos.push({ id: `${39 + memos.length}`, memo: data.memo })
    // The memo is stored by now, so the card sees a failure for a save that took place.
    if (lost === save && memos[0].memo === '周六') return new Error('offline')
    return {}
  }
  const answers = backend.answers[detail]
  if (lost === detail) backend.answers[detail] = new Error('offline')
  card.memo.remark = '周六'
  await card.saveRemark()
  // The second save cannot learn the id 39 from the server, and still must not create another
  // memo.
  backend.answers[detail] = new Error('offline')
  card.memo.remark = '周六带'
  await card.saveRemark()
  backend.answers[detail] = answers
  card.memo.remark = '周六带合同'
  await card.close()
  expect(memos).toEqual([{ id: '39', memo: '周六带合同' }])
})

it('keeps a saved reminder when the memo could not be read after it, and the next save fails', async () => {
  await card.open()
  // Reading breaks as soon as the reminder is stored, so the card cannot confirm it by looking.
  // The refused save that follows must fall back to the February reminder, not to the one first
  // read.
  backend.answers[save] = () => {
    backend.answers[detail] = new Error('offline')
    return {}
  }
  await card.setReminder('2027-02-03 10:00:00')
  backend.answers[save] = { code: '500' }
  card.memo.remark = '新'
  await card.saveRemark()
  expect(card.memo.reminderTime).toBe('2027-02-03 10:00:00')
})

describe('a text typed without a network', () => {
  // signIn is declared below, but this callback runs only after the whole block has been set up.
  beforeEach(() => signIn('9'))
  const signIn = (phone: string) => {
    // The token carries the phone number, so a request header shows on whose behalf it was sent.
    store.setToken(`token ${phone}`)
    store.setLoginInfoSync({ userinfo: { id: phone, name: '许诺', phone }, tenant: { id: '1' } } as never)
    store.setEstateInfoSync({ id: '5' } as never)
  }
  async function typeOffline() {
    openCustomer()
    await card.open()
    backend.answers[save] = new Error('offline')
    card.memo.remark = '周六带合同'
    await card.close()
    backend.answers[save] = {}
    // Drops the failed attempts, so that later counts hold only what is sent once the network
    // works.
    backend.requests.length = 0
  }
  const networkBack = async () => {
    events.emit('networkBack')
    // The listener loads the memo code by dynamic import, which has to finish before moving the
    // clock can have an effect.
    await vi.dynamicImportSettled()
    await vi.advanceTimersByTimeAsync(100)
  }

  it.each([
    ['once there is one', '旧', ['周六带合同']],
    ['unless another phone has changed the memo since', '周日', []],
  ])('is sent %s, though nobody opens the memo again', async (_, stored, sent) => {
    await typeOffline()
    app?.unmount()
    app = undefined
    backend.answers[detail] = { data: { id: '39', memo: stored, reminderTime: '2027-01-02 10:00:00' } }
    await networkBack()
    // The second event must add no request, so a text that was sent does not go out twice.
    await networkBack()
    expect(saved().map(({ memo }) => memo)).toEqual(sent)
    expect(saved()).toEqual(
      sent.map(() => expect.objectContaining({ id: '39', vorId: '1', reminderTime: '2027-01-02 10:00:00' })),
    )
  })

  it('is sent before signing out', async () => {
    onTestFinished(standIn('pages', { relaunch: async () => ({ ok: true }) }))
    await typeOffline()
    const out = signOut()
    await vi.dynamicImportSettled()
    await vi.advanceTimersByTimeAsync(5000)
    await out
    const sent = backend.requests.filter(({ method }) => method === 'POST')
    // The memo has to go before /logout, while the token of its owner is still in use.
    expect(sent.map(({ path, header }) => [path, header['X-Auth-Token']])).toEqual([
      ['/customer/memo', 'token 9'],
      ['/logout', 'token 9'],
    ])
  })

  it('waits for its owner when it could not be sent before', async () => {
    onTestFinished(standIn('pages', { relaunch: async () => ({ ok: true }) }))
    await typeOffline()
    // With the memo unreadable, signing out goes on without sending the text, which stays on the
    // phone.
    backend.answers[detail] = new Error('offline')
    const out = signOut()
    await vi.dynamicImportSettled()
    await vi.advanceTimersByTimeAsync(5000)
    await out
    backend.answers[detail] = { data: { id: '39', memo: '旧' } }
    // Another person signs in on the same phone. The text must not go out in their name, only
    // after user 9 is back.
    signIn('8')
    await networkBack()
    expect(saved().filter(({ memo }) => memo)).toEqual([])
    signIn('9')
    await networkBack()
    expect(saved().at(-1)).toMatchObject({ vorId: '1', memo: '周六带合同' })
  })
})
