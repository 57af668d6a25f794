/*
 * Keeps one memo per customer, by `vorId`, and mirrors its reminder into the customer's to-dos.
 * `save` and `finish` change the memo first and then call `remind`, which reads it back from the
 * map, drops the old to-do and adds a new one or waits for its time. When customers are merged,
 * their memos are joined through `save`, so the reminder follows.
 */
import { type Customer, customers } from './customers'
import { day, dayAt, msOf, stamp, toMinute } from './time'

/** What a salesperson wants to remember of a customer; one each. */
export interface CustomerMemo {
  id: string
  vorId: string
  memo: string
  /** Empty: no reminder. */
  reminderTime: string
  done: 0 | 1
  updateTime: string
}

const memo = (id: string, vorId: string, text: string, reminderTime: string): CustomerMemo => ({
  ...{ id, vorId, memo: text, reminderTime },
  done: 0,
  updateTime: dayAt(-1, '18:20'),
})

const all = new Map(
  [
    memo('39001', '10100003', '回复价格申请：一次性付款，再让两个点。', dayAt(1, '10:00')),
    // The reminder has come.
    memo('39002', '10100007', '把房源介绍发给许女士，问周末是否方便复看。', dayAt(-1, '09:30')),
  ].map(one => [one.vorId, one]),
)
let newest = 39100

/**
 * Compares texts, which needs both in the form of `stamp`, where later times sort later.
 */
const isPushed = ({ reminderTime }: CustomerMemo) => Boolean(reminderTime) && reminderTime <= stamp()

/** From its time until it is done, a reminder stands among the customer's to-dos. */
function remind(customer: Customer) {
  // Removing first makes repeated calls harmless: at most one reminder is left.
  customer.todos = customer.todos.filter(todo => todo.linkCode !== 'memo_reminder')
  const current = all.get(customer.vorId)
  if (!current?.reminderTime || current.done) return
  const { id, memo, reminderTime } = current
  if (!isPushed(current)) {
    // Old timers aren't cancelled; one that wakes does nothing if the memo has gone or has another
    // time.
    const isCurrent = () => all.get(customer.vorId)?.reminderTime === reminderTime
    // A delay of months would overflow the timer.
    const wait = Math.min(msOf(reminderTime) - Date.now(), day)
    // For a time three days ahead, this wakes daily and sets itself again until the reminder is
    // due. `unref` lets the process end meanwhile.
    setTimeout(() => isCurrent() && remind(customer), wait).unref()
    return
  }
  const title = `${memo.slice(0, 20) || '备忘提醒'} ${toMinute(reminderTime).replaceAll('-', '.')}`
  const params = JSON.stringify({ memoId: id })
  customer.todos.push({
    ...{ id: `5${id}`, title, params },
    linkCode: 'memo_reminder',
    createTime: stamp(),
    status: 0,
  })
}

export const memos = {
  of: (customer: Customer) => all.get(customer.vorId),
  find: (id: string) => [...all.values()].find(one => one.id === id),
  isPushed,
  save(customer: Customer, text: string, reminderTime: string) {
    const before = all.get(customer.vorId)
    // With the time unchanged the done mark stays, so editing the text doesn't bring a finished
    // reminder back; a new time opens it again.
    const isSame = before?.reminderTime === reminderTime
    const saved: CustomerMemo = {
      id: before?.id ?? String(++newest),
      vorId: customer.vorId,
      memo: text,
      reminderTime,
      done: isSame ? before.done : 0,
      updateTime: stamp(),
    }
    all.set(customer.vorId, saved)
    if (!isSame) remind(customer)
    return saved
  },
  finish(customer: Customer, done: CustomerMemo) {
    // `done` must be the record in the map, since `remind` looks there for the mark.
    done.done = 1
    remind(customer)
  },
}

customers.onMerge((from, into) => {
  const [gone, kept] = [all.get(from.vorId), all.get(into.vorId)]
  // Also silences a timer still waiting for the deleted customer, whose check now finds no memo.
  all.delete(from.vorId)
  if (!gone) return
  const text = [kept?.memo, gone.memo].filter(Boolean).join('\n')
  // The remaining customer's own reminder wins; the other's moves over only if it is not done.
  memos.save(into, text, kept?.reminderTime || (gone.done ? '' : gone.reminderTime))
})
