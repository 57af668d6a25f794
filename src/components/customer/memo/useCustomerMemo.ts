import dayjs from 'dayjs'
import { reactive, ref } from 'vue'
import type { VorId } from '@/api/customerApi'
import { doneMemo, getMemoDetail, saveMemo } from '@/api/memoApi'
import { useReread } from '@/composables/useReread'
import { saveWithoutForm } from '@/composables/useSave'
import { useSubmit } from '@/composables/useSubmit'
import { unsentMemosKey } from '@/constants/storage'
import { showToast } from '@/platform/dialogs'
import { events } from '@/platform/events'
import { storage } from '@/platform/storage'
import { noteSave } from '@/qv-base/sessionWork'
import { scopedValue, userScope } from '@/services/scopedStorage'
import { DATE_FORMATS, formatDate } from '@/utils/date'
import { throttle } from '@/utils/throttle'

declare module '@/platform/events' {
  interface Events {
    memoDone: undefined
  }
}

const saveEvery = 5000

/** The times that a reminder may have: from the next half hour to the end of next year. */
export function reminderRange(now = dayjs()) {
  const half = now.minute(30)
  return {
    start: (now.minute() > 30 ? half.add(30, 'minute') : half).format('YYYY-MM-DD HH:mm'),
    end: now.add(1, 'year').endOf('year').format(DATE_FORMATS.FULL_DATETIME),
  }
}

/** A text that the server may not have. */
interface UnsavedMemo {
  text: string
  /** The stored text at that time, and what has been sent since: any other one is newer. */
  older: string[]
}

/** The one memo of a customer: it saves itself while the user writes. */
function createMemo(vorId: VorId, key: string) {
  const memo = reactive({ memoId: '', remark: '', reminderTime: '', done: 0, isPush: 0, updateTime: '' })
  const status = ref<'loading' | 'failed' | 'ready'>('loading')
  /** Text and reminder as the server has them. */
  let saved = { text: '', reminder: '' }
  const unsaved = scopedValue<UnsavedMemo>(unsentMemosKey, () => key)
  let saving: Promise<void> | undefined
  let isDue = false
  let isSent = false
  let reads = 0
  /** A change of project waits from the first letter until the memo is saved, as the save would go to the new one. */
  let forgetNote: (() => void) | undefined
  const noteChange = () => void (forgetNote ??= noteSave())
  function forgetChange() {
    forgetNote?.()
    forgetNote = undefined
  }

  /** Returns true when this read was applied, and false when it failed. */
  async function fetchMemoDetail({ withText = false, isQuiet = false } = {}) {
    const own = ++reads
    const { error, data = {} } = await getMemoDetail({ vorId }, isQuiet ? { isShowToast: 'none' } : undefined)
    if (own !== reads) return
    if (error) {
      if (status.value === 'loading') status.value = 'failed'
      return false
    }
    const reminderTime = data.reminderTime ?? ''
    saved = { text: data.memo ?? '', reminder: reminderTime }
    Object.assign(memo, {
      memoId: data.id ?? '',
      done: Number(data.done ?? 0),
      isPush: Number(data.push ?? 0),
      updateTime: data.updateTime ?? '',
    })
    // What the user has changed meanwhile is on its way.
    if (!isDue) memo.reminderTime = reminderTime
    if (withText && !isDue) {
      const kept = unsaved.get()
      const isNewest = kept?.older.includes(saved.text)
      if (kept && !isNewest) unsaved.remove()
      memo.remark = isNewest ? kept!.text : saved.text
    }
    status.value = 'ready'
    return true
  }

  /** A text that was only read gives way to a colleague's newer one. */
  const readAgain = () => fetchMemoDetail({ withText: memo.remark === saved.text })

  async function open() {
    status.value = 'loading'
    // A text that is on its way is newer than what the server would answer.
    await saving
    if (status.value === 'loading') await fetchMemoDetail({ withText: true })
  }

  async function send() {
    isDue = false
    if (memo.remark === saved.text && !unsaved.get()) {
      // Only the reminder was changed, but the text goes with it, and a colleague may have written a newer one.
      const { remark, reminderTime } = memo
      const isRead = (await fetchMemoDetail()) !== false
      // Closing the memo or another reminder makes a change due, too, but doesn't make this text any newer.
      if (memo.remark === remark) memo.remark = saved.text
      if (!isDue) memo.reminderTime = isRead ? reminderTime : saved.reminder
      if (!isRead) return
    }
    const { remark, reminderTime } = memo
    unsaved.set({ text: remark, older: [...new Set(unsaved.get()?.older ?? [saved.text]).add(remark)] })
    // Without the id of a first save whose answer was lost, the next one would create a second memo.
    const isKnown = memo.memoId || !isSent || (await fetchMemoDetail()) !== false
    isSent = true
    const { memoId: id } = memo
    const body = { vorId, memo: remark, reminderTime: formatDate(reminderTime, DATE_FORMATS.FULL_DATETIME) }
    if (!isKnown || (await saveMemo({ ...body, ...(id && { id }) })).error)
      return void (isDue || (memo.reminderTime = saved.reminder))
    unsaved.remove()
    saved = { text: remark, reminder: reminderTime }
    await fetchMemoDetail()
  }

  /** One after the other: the newest text arrives last, and the first save makes the memo. */
  function saveRemark(): Promise<void> {
    const isChanged =
      memo.remark !== saved.text || memo.reminderTime !== saved.reminder || Boolean(unsaved.get())
    // What was only read may be older than a colleague's text. What could not be read is blank.
    isDue = status.value === 'ready' && (isChanged || Boolean(saving))
    if (!isDue) return Promise.resolve(forgetChange())
    const sendAll = async () => {
      while (isDue) await send()
    }
    noteChange()
    return (saving ??= sendAll().finally(() => {
      saving = undefined
      forgetChange()
    }))
  }

  /** After a save without an answer, unless another phone has changed the memo since. */
  async function sendUnsent() {
    await saving
    // The app asks for this by itself, so a failure says nothing.
    const isRead = unsaved.get() && (await fetchMemoDetail({ withText: true, isQuiet: true }))
    if (isRead && unsaved.get()) await saveRemark()
  }

  const saveSoon = throttle(() => isDue && saveRemark(), saveEvery)
  function write() {
    isDue = true
    noteChange()
    saveSoon()
  }

  function setReminder(time: string) {
    memo.reminderTime = time
    return saveRemark()
  }

  const { submit: finish } = useSubmit(async () => {
    const { error } = await doneMemo({ id: memo.memoId })
    if (error) return
    showToast({ title: '已完成', icon: 'success' })
    events.emit('memoDone')
    await readAgain()
  })

  async function close() {
    await saveRemark()
    events.emit('memoDone')
  }

  return {
    memo,
    status,
    open,
    close,
    finish,
    setReminder,
    saveRemark,
    write,
    sendUnsent,
    reread: () => (status.value === 'ready' ? readAgain() : undefined),
  }
}

/** They outlive their popups, so that a text is sent although its customer is closed. */
const memos: Record<string, ReturnType<typeof createMemo>> = {}
const memoOf = (vorId: VorId, key = `${userScope()}_${vorId}`) => (memos[key] ??= createMemo(vorId, key))

export function useCustomerMemo(vorId: () => VorId) {
  const memo = memoOf(vorId())
  useReread(memo.reread)
  return memo
}

/** Sends what this user has typed in this project without a network. */
export const sendUnsentMemos = () =>
  saveWithoutForm(async () => {
    for (const key of Object.keys(storage.get<object>(unsentMemosKey) ?? {})) {
      const scope = `${userScope()}_`
      if (key.startsWith(scope)) await memoOf(key.slice(scope.length)).sendUnsent()
    }
  })
