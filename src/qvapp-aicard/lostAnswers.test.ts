/*
 * Checks what the app shows after a request that got no answer, when the server may or may not
 * have carried it out. Most mocked servers change their data first and fail afterwards, so the
 * expected state can only come from reading the server again. Where nothing was stored, the user's
 * input has to stay as it was.
 */
import { expect, it, onTestFinished, vi } from 'vitest'
import { standIn } from '@/platform/phone'
import { useBackend } from '@/qv-base/testing/backend'
import { mount, mountSetup } from '@/qv-base/testing/mount'
import { useAutoReceive } from './receive/useAutoReceive'
import { useConsolePin } from './receive/useConsolePin'
import Folders from './recordingCenter/folders.page.vue'
import BindRecordings from './visitorDetail/recording.page.vue'
import { useSpecialVisit } from './visitorDetail/useSpecialVisit'

const lost = new Error('request:fail')
/**
 * Starts the mocked backend and answers yes to each question, so that confirmations do not stop a
 * test. Both are undone when the test ends.
 */
function open(answers: Parameters<typeof useBackend>[0]) {
  const backend = useBackend(answers)
  onTestFinished(backend.end)
  onTestFinished(standIn('dialogs', { ask: async () => true }))
  return backend
}

it('shows automatic reception as the server has it after a switch without an answer', async () => {
  let isOn = false
  const path = '/vorane-audio/sysConfig/auto-receive'
  // The comma stores the new value first and then answers with the error: the switch is on, but
  // the app is not told.
  open({ [`GET ${path}`]: () => ({ data: isOn }), [`POST ${path}`]: () => ((isOn = true), lost) })
  const privacy = mountSetup(useAutoReceive).result
  await privacy.loadAutoReceive()
  await privacy.switchAutoReceive(true)
  await vi.waitFor(() => expect(privacy.autoReceiveEnabled).toBe(true))
})

it('offers to take the pin away that was set without an answer', async () => {
  let pin: object | undefined
  open({
    'GET /saas/app/page-config/top-up': () => ({ data: pin }),
    'POST /ai-voice/app/virtually/visit/top': () => ((pin = { id: '9', ifHidden: false }), lost),
  })
  const { zhiding, getZhiding, toggle } = mountSetup(useConsolePin).result
  await getZhiding()
  await toggle()
  // `pin` is set by the failed request, so this holds only once the app has read it back.
  await vi.waitFor(() => expect(zhiding.value).toEqual(pin))
})

it('no longer lists a folder that was deleted without an answer', async () => {
  let folders = ['客户', '培训'].map((folderName, at) => ({
    folderId: `${at}`,
    folderName,
    folderType: 'CUSTOM',
    sortNo: at,
  }))
  open({
    'GET /vorane-audio/app/audio/folders': () => ({ data: folders }),
    'DELETE /vorane-audio/app/audio/folders/0': () => ((folders = folders.slice(1)), lost),
  })
  const { root, tap } = mount(Folders)
  await tap('客户')
  await tap('删除文件夹')
  await vi.waitFor(() => expect(root.querySelectorAll('.card')[1].textContent).not.toContain('客户'))
})

it('keeps the recordings of a visit as chosen when they were not stored', async () => {
  const backend = open({
    'GET /ai-voice/app/visit/5': { data: { visit: { id: '5' }, audios: [{ id: '6' }, { id: '7' }] } },
    'POST /ai-voice/visit/unbind-audios': lost,
  })
  const { root, tap } = mount(BindRecordings, {}, '/visit?visitId=5&fromThird=1')
  const choices = () => [...root.querySelectorAll<HTMLElement>('[role=checkbox]')]
  const ticks = () => choices().map(one => one.getAttribute('aria-checked'))
  await vi.waitFor(() => expect(ticks()).toEqual(['true', 'true']))
  choices()[0].click()
  await tap('保存')
  await vi.waitFor(() => expect(backend.toasts).toContain('网络开小差～'))
  // Lets work still queued after the toast run, so that a late reload would show up in the ticks.
  await new Promise(done => setTimeout(done))
  expect(ticks()).toEqual(['false', 'true'])
})

it('shows the running approval of another special visit request, also after one without an answer', async () => {
  const ask = vi.fn(async () => true)
  const send = 'POST /ai-voice/visit/special'
  const backend = open({ [send]: lost })
  // Has to follow `open`, whose own `ask` it replaces with one that records its calls.
  onTestFinished(standIn('dialogs', { ask }))
  const { subVisitStatusConfirm } = mountSetup(() => useSpecialVisit(() => ({ id: '5' }))).result
  const form = { visitType: '', visitLabel: '', specialReason: '同行' }
  await subVisitStatusConfirm(form)
  // The second request does get an answer, one that reports a running approval; the lost first one
  // must not keep it from being shown.
  backend.answers[send] = { code: 'APPROVAL-100000', msg: '特殊来访正在审批中' }
  await subVisitStatusConfirm(form)
  expect(ask).toHaveBeenCalledWith(expect.objectContaining({ title: '来访单正在审批中' }))
})
