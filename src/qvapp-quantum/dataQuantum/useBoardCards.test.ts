/*
 * Drives the board together with the method editor against a faked backend, in which a save stays
 * open until the test finishes it. The first two tests check that card settings and the editor's
 * save go out in turn, and that the board loads figures without waiting for them. The last one
 * checks that a new day replaces figures without blanking them first.
 */
import { ref, watch } from 'vue'
import { expect, it, onTestFinished } from 'vitest'
import { isSaving } from '@/qv-base/sessionWork'
import { useBackend } from '@/qv-base/testing/backend'
import { mount, mountSetup } from '@/qv-base/testing/mount'
import { beginNextDay } from '@/qv-base/testing/nextDay'
import type { QuantumTempCondition } from '@/services/quantumStorage'
import MyMethod from '../dataMethod/myMethod.page.vue'
import { useBoardCards } from './useBoardCards'

const limit = (count: number) => `{"limit":${count}}`

const filter = { tabIndex: 'all', ptabIndex: '0', pdate: ['a', 'b'], tempCondition: { conditions: [] } }
const openBoard = () => useBoardCards('1', ref(filter as unknown as QuantumTempCondition))

it('keeps new card settings, loads without waiting for them, and saves them in turn before the editor loads', async () => {
  // What the server has stored. It changes when a save is finished, so until then template answers
  // still carry the limit 3.
  let config = limit(3)
  // One function per save that has reached the server; calling it stores the settings and answers
  // that save.
  const arrivals: (() => void)[] = []
  const template = () => ({
    cardGroupVOList: [
      {
        groupId: '1',
        cardInfoList: [{ templateCardId: 1, type: 'focus', name: '关注点', hasUse: true, config }],
      },
    ],
  })
  const backend = useBackend({
    'POST /quantum/card/template': () => ({ data: template() }),
    'GET /quantum/card/template/1': () => ({ data: template() }),
    'POST /quantum/card/info/save': ({ data }) =>
      new Promise(done => {
        arrivals.push(() => {
          config = data.config
          done({})
        })
      }),
  })
  onTestFinished(backend.end)
  const sent = (path: string) => backend.requests.filter(request => request.path.split('?')[0] === path)
  const board = openBoard()
  await board.cardTemplate()

  board.cardClick('focus', 0, false, { config: limit(6) })
  board.cardClick('focus', 0, false, { config: limit(10) })
  await board.cardTemplate()
  // The template was read again with both saves open and still said 3, so the 10 comes from the
  // settings waiting to be saved.
  expect(board.cardList.value).toMatchObject([{ config: limit(10) }])
  // The card has loaded although no save has been answered yet.
  await expect.poll(() => board.cardList.value[0].resData).toEqual({})

  mount(MyMethod, {}, '/?isAdd=0&id=1')
  // In the first round just one save has arrived, so the second waits for the first to be
  // answered. The editor's own request must be absent in both rounds.
  for (const at of [0, 1]) {
    await expect.poll(() => arrivals).toHaveLength(at + 1)
    expect(sent('/quantum/card/template/1')).toEqual([])
    // Another project would get the settings that are still to be sent.
    expect(isSaving()).toBe(true)
    arrivals[at]()
  }
  await expect.poll(() => sent('/quantum/card/template/1')).toHaveLength(1)
  // The later of the two changes is the one the server ends up with.
  expect([config, isSaving()]).toEqual([limit(10), false])
})

it('sends new card settings after the method whose editor the user has left', async () => {
  // Replaced once the editor's save arrives, so the test has to wait for that save before it calls
  // this.
  let finish = () => {}
  const cardInfoList = [
    { templateCardId: 1, cardInfoId: 'c', type: 'focus', name: '关注点', config: limit(3) },
  ]
  const data = { templateId: '1', hasUse: true, cardGroupVOList: [{ groupId: '1', cardInfoList }] }
  const backend = useBackend({
    'POST /quantum/card/template': { data },
    'GET /quantum/card/template/1': { data },
    'POST /quantum/card/template/save': () => new Promise(done => (finish = () => done({}))),
  })
  onTestFinished(backend.end)
  const saves = () => backend.paths().filter(path => path.endsWith('/save'))
  const board = openBoard()
  await board.cardTemplate()
  const editor = mount(MyMethod, {}, '/?isAdd=0&id=1')
  await editor.tap('保存')
  await expect.poll(saves).toHaveLength(1)
  editor.unmount()
  board.cardClick('focus', 0, false, { config: limit(6) })
  // The figures are requested while the card's own save still waits behind the editor's; the count
  // below stays at one until `finish` runs.
  await expect.poll(() => backend.paths().at(-1)).toContain('resistance-point')
  expect(saves()).toHaveLength(1)
  finish()
  await expect.poll(saves).toHaveLength(2)
})

it('keeps a card’s figures and tab on show while it reads them again the next morning', async () => {
  let num = 3
  // Each template answer sends a copy, so changes the board makes to its record cannot reach the
  // next answer.
  const card = { templateCardId: 1, type: 'risk_warning', name: '风控预警', hasUse: true, config: limit(3) }
  const backend = useBackend({
    'POST /quantum/card/template': () => ({
      data: { cardGroupVOList: [{ groupId: '1', cardInfoList: [{ ...card }] }] },
    }),
    'POST /quantum/risk/all/stat': () => ({ data: { num } }),
  })
  const { result: board } = mountSetup(openBoard)
  await board.cardTemplate()
  // `reloadOnly` is true, so this changes the tab without sending a save.
  board.cardClick('risk_warning', 0, true, { dimension: 'review' })
  const shown = () => board.cardList.value[0].resData
  await expect.poll(shown).toMatchObject({ num: 3, dimension: 'review' })

  num = 4
  const seen: unknown[] = []
  // A synchronous watcher sees every change of the list, including a blank state that would be
  // gone before the next flush.
  watch(board.cardList, () => seen.push(shown()?.num), { flush: 'sync' })
  onTestFinished(backend.end)
  beginNextDay()
  await expect.poll(shown).toMatchObject({ num: 4, dimension: 'review' })
  // An undefined in the set would mean that the card was empty for a moment between 3 and 4.
  expect(new Set(seen)).toEqual(new Set([3, 4]))
})
