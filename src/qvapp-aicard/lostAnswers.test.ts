import { expect, it, onTestFinished, vi } from 'vitest'
import { submitVisitSpecial } from '@/api/visitor-order'
import { standIn } from '@/platform/phone'
import { useBackend } from '@/qv-base/testing/backend'
import { mount, mountSetup } from '@/qv-base/testing/mount'
import { useAutoReceive } from './receive/useAutoReceive'
import { useConsolePin } from './receive/useConsolePin'
import Folders from './recordingCenter/folders.page.vue'
import BindRecordings from './visitorDetail/recording.page.vue'
import ChooseVisit from './visitorOrder/choose.page.vue'

const lost = new Error('request:fail')
function open(answers: Parameters<typeof useBackend>[0]) {
  const backend = useBackend(answers)
  onTestFinished(backend.end)
  onTestFinished(standIn('dialogs', { ask: async () => true }))
  return backend
}

it('shows automatic reception as the server has it after a switch without an answer', async () => {
  let isOn = false
  const path = '/vorane-audio/sysConfig/auto-receive'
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

it('counts a reception as matched when only the answer was lost', async () => {
  let visit: object | undefined
  const path = 'POST /ai-voice/app/virtually/visit/virtually-visit/bind'
  const backend = open({
    'GET /ai-voice/visit/visit-list': {
      data: { content: [{ visit: { id: '5' }, customer: { name: '陆' } }] },
    },
    'GET /ai-voice/app/virtually/visit/virtually-visit-detail': () => ({ data: { visit } }),
    [path]: () => (visit ? { code: '400', msg: '该接待已匹配来访单' } : ((visit = { id: '5' }), lost)),
  })
  const { root, tap } = mount(ChooseVisit, {}, '/choose?virtuallyId=8')
  await vi.waitFor(() => expect(root.querySelector('[role=radio]')).toBeTruthy())
  root.querySelector<HTMLElement>('[role=radio]')!.click()
  await tap('绑定')
  await vi.waitFor(() => expect(backend.paths()).toContain(path))
  await tap('绑定')
  await vi.waitFor(() => expect(backend.toasts).toContain('绑定成功'))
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
  await new Promise(done => setTimeout(done))
  expect(ticks()).toEqual(['false', 'true'])
})

it('counts an approval of a special visit that began without an answer as started, but no other one', async () => {
  let isRunning = false
  const refusal = { code: 'APPROVAL-100000', msg: '特殊来访正在审批中' }
  open({ 'POST /ai-voice/visit/special': () => (isRunning ? refusal : ((isRunning = true), lost)) })
  const send = (visitId: string) => submitVisitSpecial({ visitId, visitSpecial: true })
  await expect(send('5')).rejects.toBeTruthy()
  expect(await send('5')).toMatchObject({ data: 1 })
  await expect(send('5')).rejects.toMatchObject(refusal)
})
