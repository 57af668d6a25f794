/*
 * Checks how the folder page, two recording lists and `useFolders` behave when answers come late,
 * overlap or get lost. A fake backend answers by method and path, and the tests hold or swap those
 * answers to set the order of events. Waits on the request log or on the page separate the steps,
 * because a request and the rendering after it finish in their own time.
 */
import type { Component } from 'vue'
import { expect, it, onTestFinished, vi } from 'vitest'
import { changeShowName } from '@/api/noteApi'
import { standIn } from '@/platform/phone'
import { useBackend } from '@/qv-base/testing/backend'
import { mount, mountSetup } from '@/qv-base/testing/mount'
import FileList from '../resouce/index.page.vue'
import Folders from './folders.page.vue'
import Center from './index.page.vue'
import { useFolders } from './useFolders'

function open(Page: Component, answers: Parameters<typeof useBackend>[0]) {
  const backend = useBackend(answers)
  onTestFinished(backend.end)
  return { backend, ...mount(Page) }
}
const folders = ['客户', '培训'].map((folderName, at) => ({
  folderId: `${at}`,
  folderName,
  folderType: 'CUSTOM',
  sortNo: at,
}))

it('leaves the next folder open while the name of the one before is still being saved', async () => {
  // The PUT answer below replaces this with its `resolve`, so the rename stays pending until
  // `saved({})`.
  let saved = (_: object) => {}
  onTestFinished(standIn('dialogs', { ask: async () => true }))
  const { backend, root, tap } = open(Folders, {
    'GET /vorane-audio/app/audio/folders': { data: folders },
    'PUT /vorane-audio/app/audio/folders/0': () => new Promise(resolve => (saved = resolve)),
  })
  const panels = () => [...root.querySelectorAll<HTMLElement>('.panel:not(.panel-leave-active)')]
  const close = async () => {
    // Counted before the key press: closing takes a while, and the next `close` must aim at the
    // panel beneath, not at the one still leaving.
    const count = panels().length
    panels()
      .at(-1)!
      .dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true }))
    await vi.waitFor(() => expect(panels()).toHaveLength(count - 1))
  }

  await tap('客户')
  await tap('重命名')
  await tap('确定')
  await vi.waitFor(() => expect(backend.paths()).toContain('PUT /vorane-audio/app/audio/folders/0'))
  // The first close takes away the name dialog, the second the panel of the folder under it.
  await close()
  await close()
  await tap('培训')
  await tap('重命名')
  saved({})
  // The first GET came from opening the page, the second is the reload that `useFolders` does
  // after a saved rename. Only then has the late save got far enough to disturb the dialog of the
  // other folder.
  await vi.waitFor(() => expect(backend.paths().filter(path => path.startsWith('GET'))).toHaveLength(2))
  await vi.waitFor(() => expect(root.querySelector('.panel [aria-busy="true"]')).toBeNull())
  expect(panels()).toHaveLength(2)
  expect(panels().at(-1)!.querySelector('input')!.value).toBe('培训')
})

it('deletes a folder while the list without the one before is still loading', async () => {
  onTestFinished(standIn('dialogs', { ask: async () => true }))
  const reloads: (() => void)[] = []
  const list = 'GET /vorane-audio/app/audio/folders'
  const { backend, root, tap } = open(Folders, { [list]: { data: folders } })
  await vi.waitFor(() => expect(root.textContent).toContain('培训'))
  // Swapped once the first list is on screen, so that the page opens normally and each later load
  // hangs until its entry in `reloads` is called.
  backend.answers[list] = () => new Promise(done => reloads.push(() => done({ data: folders })))
  for (const [at, { folderName }] of folders.entries()) {
    await tap(folderName)
    await tap('删除文件夹')
    // After the first deletion one reload waits, after the second two, so the second folder is
    // deleted while the first reload is still open.
    await vi.waitFor(() => expect(reloads).toHaveLength(at + 1))
  }
  for (const respond of reloads) respond()
  await vi.waitFor(() => expect(root.querySelector('.panel:not(.panel-leave-active)')).toBeNull())
  expect(backend.toasts).toEqual([])
})

it.each([
  ['centre', Center, 'POST /vorane-audio/app/audios/page'],
  ['file list', FileList, 'POST /ai-voice/app/audio/page'],
])('the %s is loaded again once a recording has a new name', async (_, Page, path) => {
  // The answer has both `records` and `content`, so one object serves either list.
  const { backend } = open(Page, {
    'GET /vorane-audio/app/audio/folders': { data: folders },
    'POST /vorane-audio/app/audio/change-show-name': {},
    [path]: { data: { records: [], content: [], total: 0, page: 1, size: 20 } },
  })
  const loads = () => backend.paths().filter(sent => sent === path).length
  await vi.waitFor(() => expect(loads()).toBe(1))
  await changeShowName({ id: '1', showName: '新名称' })
  await vi.waitFor(() => expect(loads()).toBe(2))
})

it.each([
  ['never arrived', false, [false, true]],
  ['lost its answer', true, [true]],
])('makes a folder once beside one of the same name when its request %s', async (_, isStored, outcomes) => {
  const create = 'POST /vorane-audio/app/audio/folders'
  const data = [...folders]
  // The added folder shares the name 培训 with an older one and differs in its id, so the name alone
  // can't tell whether the request was stored.
  const store = () => data.push({ ...folders[1], folderId: '9' })
  const backend = useBackend({
    'GET /vorane-audio/app/audio/folders': () => ({ data: [...data] }),
    [create]: () => (isStored && store(), new Error('lost')),
  })
  onTestFinished(backend.end)
  const { load, dialog } = mountSetup(() => useFolders()).result
  await load()
  // A request that never arrived gives false, and the second try stores the folder. One that lost
  // its answer is recognised at the first save, which gives true at once. Both end with 2 + 1 = 3
  // folders.
  for (const outcome of outcomes) {
    void dialog.open(undefined)
    expect(await dialog.save('培训')).toBe(outcome)
    backend.answers[create] = () => (store(), {})
  }
  expect(data).toHaveLength(3)
})
