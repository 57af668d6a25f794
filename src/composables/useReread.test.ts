import { expect, it, onTestFinished, vi } from 'vitest'
import { ref, watch } from 'vue'
import { ask } from '@/platform/dialogs'
import { events } from '@/platform/events'
import { onPageShow } from '@/platform/pages'
import { hidePage, showPage } from '@/platform/pages/stack'
import { PhoneError, standIn } from '@/platform/phone'
import { dataOf } from '@/qv-base/http/dataOf'
import { serviceGet, servicePost } from '@/qv-base/http/serviceRequest'
import { useBackend } from '@/qv-base/testing/backend'
import { mountSetup } from '@/qv-base/testing/mount'
import { beginNextDay } from '@/qv-base/testing/nextDay'
import { today } from '@/utils/today'
import './forms.start'
import { joinForms, useForm } from './forms'
import { useLoad, type LoadOptions } from './useLoad'
import { usePagedList } from './usePagedList'
import { useStatistic } from './useStatistic'
import { useSubmit } from './useSubmit'

const lost = new Error('request:fail')

/** A page with a task that the server pauses, though its answer gets lost. */
async function setUp(options?: LoadOptions<{ status: string }>) {
  let status = '进行中'
  const backend = useBackend({
    'GET /ai-voice/task': () => ({ data: { status } }),
    'GET /ai-voice/tasks': () => ({ data: { content: [{ id: 1, status }], totalPages: 1 } }),
    'POST /ai-voice/pause': () => {
      status = '已暂停'
      return lost
    },
  })
  onTestFinished(backend.end)
  const { page, result } = mountSetup(() => {
    const task = useLoad(() => serviceGet<{ status: string }>({ url: '/task' }), options)
    const list = usePagedList(() => serviceGet({ url: '/tasks' }))
    const { submit: pause } = useSubmit(() => servicePost({ url: '/pause' }))
    return { task, list, pause }
  })
  const { task, list, pause } = result
  await Promise.all([task.load(), list.reset()])
  const settled = () => new Promise(done => setTimeout(done))
  const shown = async () => {
    await settled()
    return [task.data?.status, list.list[0].status]
  }
  return { backend, page, task, list, pause, shown }
}
const old = ['进行中', '进行中']
const fresh = ['已暂停', '已暂停']

it('reads again what the page shows after a change without an answer, and after no other', async () => {
  const { backend, pause, shown } = await setUp()
  await pause()
  expect(await shown()).toEqual(fresh)
  backend.answers['POST /ai-voice/pause'] = {}
  const sent = backend.requests.length
  await pause()
  await shown()
  expect(backend.requests).toHaveLength(sent + 1)
})

it('reads a covered page again when it shows', async () => {
  const { page, pause, shown } = await setUp()
  hidePage(page)
  await pause()
  expect(await shown()).toEqual(old)
  showPage(page)
  expect(await shown()).toEqual(fresh)
})

it.each(['after the next action', 'once it is back'])(
  'reads again %s when there was no network',
  async occasion => {
    const { backend, pause, shown } = await setUp()
    const { 'GET /ai-voice/task': task, 'GET /ai-voice/tasks': list } = backend.answers
    Object.assign(backend.answers, { 'GET /ai-voice/task': lost, 'GET /ai-voice/tasks': lost })
    await pause()
    expect(await shown()).toEqual(old)
    Object.assign(backend.answers, { 'GET /ai-voice/task': task, 'GET /ai-voice/tasks': list })
    backend.answers['POST /ai-voice/pause'] = { code: '400', msg: '任务已暂停' }
    if (occasion === 'once it is back') events.emit('networkBack')
    else await pause()
    expect(await shown()).toEqual(fresh)
  },
)

it('tries a few more times while the server isn’t answering', async () => {
  const { backend, list, pause, task } = await setUp()
  const { 'GET /ai-voice/task': answer, 'GET /ai-voice/tasks': answers } = backend.answers
  const offline = new PhoneError('offline', 'request:fail')
  let isConnected = true
  onTestFinished(standIn('system', { canReachInternet: async () => isConnected }))
  Object.assign(backend.answers, { 'GET /ai-voice/task': offline, 'GET /ai-voice/tasks': offline })
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  onTestFinished(() => void vi.useRealTimers())
  const requestsWithin = async (seconds: number) => {
    const before = backend.requests.length
    await vi.advanceTimersByTimeAsync(seconds * 1000)
    return backend.requests.length - before
  }
  await pause()
  await requestsWithin(0)
  // Another occasion begins anew, but never a second series beside the first.
  events.emit('networkBack')
  expect([await requestsWithin(4), await requestsWithin(12), await requestsWithin(60)]).toEqual([2, 6, 0])

  // Each failed read would tell the user again that there is no network.
  isConnected = false
  events.emit('networkBack')
  expect(await requestsWithin(60)).toBe(2)
  isConnected = true

  events.emit('networkBack')
  await requestsWithin(0)
  Object.assign(backend.answers, { 'GET /ai-voice/task': answer, 'GET /ai-voice/tasks': answers })
  expect([await requestsWithin(6), await requestsWithin(60)]).toEqual([2, 0])
  expect([task.data?.status, list.list[0].status]).toEqual(fresh)
})

it('leaves a page alone that holds unsaved input', async () => {
  const { page, pause, shown } = await setUp()
  let draft = ''
  const { form, begin } = useForm('page', { draft: () => draft, close() {} })
  onTestFinished(joinForms(page.entry.id, form).leave)
  begin()
  draft = '改期'
  await pause()
  expect(await shown()).toEqual(old)
})

it('takes what it has read for the form as untouched, but never in the place of what was typed meanwhile', async () => {
  const { backend, page, task, pause, shown } = await setUp()
  const { form, begin } = useForm('page', { draft: () => task.data, close() {} })
  onTestFinished(joinForms(page.entry.id, form).leave)
  begin()
  await pause()
  expect(await shown()).toEqual(fresh)
  expect(form.wouldAsk()).toBe(false)

  let answer = () => {}
  backend.answers['GET /ai-voice/task'] = () =>
    new Promise(done => (answer = () => done({ data: { status: '已暂停' } })))
  await pause()
  task.data!.status = '改期'
  answer()
  expect(await shown()).toEqual(['改期', '已暂停'])
  expect(form.wouldAsk()).toBe(true)
})

it('fills a form again once the popup that holds input has closed', async () => {
  const { page, task, pause, shown } = await setUp({ onLoaded() {} })
  const { form, begin, end } = useForm('popup', { draft: () => true, close() {} })
  const place = joinForms(page.entry.id, form)
  begin()
  await pause()
  await shown()
  expect(task.data?.status).toBe('进行中')
  place.leave()
  end()
  await expect.poll(() => task.data?.status).toBe('已暂停')
})

it('closes a question whose action got no answer, as the page shows the outcome', async () => {
  const { shown } = await setUp()
  const answer = ask({ title: '确定暂停？', onConfirm: () => servicePost({ url: '/pause' }).then(dataOf) })
  await expect.poll(() => document.querySelector('.van-dialog__confirm')).toBeTruthy()
  document.querySelector<HTMLElement>('.van-dialog__confirm')!.click()
  expect(await answer).toBe(false)
  expect(await shown()).toEqual(fresh)
})

it('reads again once on a new day, and a covered page when it shows', async () => {
  const { backend, page, shown } = await setUp()
  hidePage(page)
  beginNextDay()
  await shown()
  expect(backend.requests).toHaveLength(2)
  showPage(page)
  await shown()
  hidePage(page)
  showPage(page)
  await shown()
  expect(backend.requests).toHaveLength(4)
})

it('asks only once where a page loads whenever it shows', async () => {
  let sent = 0
  const answer = async () => ({ data: { content: [{ id: ++sent }], totalPages: 1 } })
  const { page } = mountSetup(() => {
    const task = useLoad(answer)
    const list = usePagedList(answer)
    onPageShow(() => void Promise.all([task.refresh(), list.rebuild()]))
  })
  const showAgain = async () => {
    sent = 0
    hidePage(page)
    showPage(page)
    await new Promise(done => setTimeout(done))
    return sent
  }
  await showAgain()
  hidePage(page)
  beginNextDay()
  expect([await showAgain(), await showAgain()]).toEqual([2, 2])
})

it('asks only once for figures whose period moves on with the day', async () => {
  let sent = 0
  mountSetup(() => {
    const day = ref(today())
    useStatistic(
      () => ({ day: day.value }),
      async () => ({ data: { count: ++sent } }),
    )
    watch(today, now => (day.value = now))
  })
  const settled = () => new Promise(done => setTimeout(done))
  await settled()
  beginNextDay()
  await settled()
  expect(sent).toBe(2)
})

it('asks for the new day’s figures when the network comes back before midnight was noticed', async () => {
  const asked: number[] = []
  const { result: figures } = mountSetup(() => {
    const day = ref(today())
    watch(today, now => (day.value = now))
    return useLoad(async () => ({ data: { day: asked.push(day.value) } }))
  })
  await figures.load()
  beginNextDay({ isNoticed: false })
  events.emit('networkBack')
  await new Promise(done => setTimeout(done))
  expect(asked.slice(1)).toEqual([today()])
})
