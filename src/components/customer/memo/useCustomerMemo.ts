import dayjs from 'dayjs'
import { reactive, ref } from 'vue'
import type { VorId } from '@/api/customerApi'
import { doneMemo, getMemoDetail, saveMemo } from '@/api/memoApi'
import { useLatest } from '@/composables/useLatest'
import { useReread } from '@/composables/useReread'
import { useSubmit } from '@/composables/useSubmit'
import { draftKeys } from '@/constants/storage'
import { showToast } from '@/platform/dialogs'
import { events } from '@/platform/events'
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
export function useCustomerMemo(vorId: () => VorId) {
  const memo = reactive({ memoId: '', remark: '', reminderTime: '', done: 0, isPush: 0, updateTime: '' })
  const status = ref<'loading' | 'failed' | 'ready'>('loading')
  const latest = useLatest()
  /** Text and reminder as the server has them. */
  let saved = { text: '', reminder: '' }
  const owner = userScope()
  const unsaved = scopedValue<UnsavedMemo>(draftKeys.memo, () => `${owner}_${vorId()}`)
  let saving: Promise<void> | undefined
  let isDue = false
  let isSent = false
  /** A change of project waits from the first letter until the memo is saved, as the save would go to the new one. */
  let forgetNote: (() => void) | undefined
  const noteChange = () => void (forgetNote ??= noteSave())
  function forgetChange() {
    forgetNote?.()
    forgetNote = undefined
  }

  async function fetchMemoDetail({ withText = false } = {}) {
    const isLatest = latest.begin()
    const { error, data = {} } = await getMemoDetail({ vorId: vorId() })
    if (!isLatest()) return
    if (error) {
      if (status.value === 'loading') status.value = 'failed'
      return false
    }
    const reminderTime = data.reminderTime ?? ''
    saved = { text: data.memo ?? '', reminder: reminderTime }
    Object.assign(memo, {
      memoId: data.id ?? '',
      done: data.done ?? 0,
      isPush: data.push ?? 0,
      updateTime: data.updateTime ?? '',
    })
    // What the user has changed meanwhile is on its way.
    if (!isDue) memo.reminderTime = reminderTime
    if (withText) {
      const kept = unsaved.get()
      const isNewest = kept?.older.includes(saved.text)
      if (kept && !isNewest) unsaved.remove()
      memo.remark = isNewest ? kept!.text : saved.text
    }
    status.value = 'ready'
  }

  async function open() {
    status.value = 'loading'
    // A text that is on its way is newer than what the server would answer.
    await saving
    if (status.value === 'loading') await fetchMemoDetail({ withText: true })
  }

  /** The first save may have arrived without an answer. Without the id, the next one would create a second memo. */
  async function findId() {
    if (memo.memoId || !isSent) return
    const { error, data } = await getMemoDetail({ vorId: vorId() })
    memo.memoId = data?.id ?? ''
    return error
  }

  async function send() {
    isDue = false
    const { remark, reminderTime } = memo
    unsaved.set({ text: remark, older: [...(unsaved.get()?.older ?? [saved.text]), remark] })
    let error = await findId()
    if (!error) {
      isSent = true
      const { memoId: id } = memo
      const body = {
        vorId: vorId(),
        memo: remark,
        reminderTime: formatDate(reminderTime, DATE_FORMATS.FULL_DATETIME),
      }
      error = (await saveMemo({ ...body, ...(id && { id }) })).error
    }
    if (error) return void (isDue || (memo.reminderTime = saved.reminder))
    unsaved.remove()
    saved = { text: remark, reminder: reminderTime }
    await fetchMemoDetail()
  }

  /** One after the other: the newest text arrives last, and the first save makes the memo. */
  function saveRemark(): Promise<void> {
    // Blanks would take the place of a memo that could not be read.
    if (status.value !== 'ready') return Promise.resolve(forgetChange())
    isDue = true
    const sendAll = async () => {
      while (isDue) await send()
    }
    noteChange()
    return (saving ??= sendAll().finally(() => {
      saving = undefined
      forgetChange()
    }))
  }

  const saveSoon = throttle(saveRemark, saveEvery)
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
    await fetchMemoDetail()
  })
  useReread(() => (status.value === 'ready' ? fetchMemoDetail() : undefined))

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
  }
}
