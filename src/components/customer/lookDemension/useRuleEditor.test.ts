/*
 * Runs the rule editor inside a bare Vue app that provides its page, and opens it through the
 * openpop event. A fake backend answers for the word sets, the model, the approval settings and
 * the release check; a test that needs another answer replaces it before the call that asks for
 * it. The cases cover which set opens, late answers, saves that outlast their popup, the lock and
 * refused saves.
 */
import { createApp } from 'vue'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { events } from '@/platform/events'
import { pageKey } from '@/platform/pages/hooks'
import { makePage } from '@/platform/pages/stack'
import { useBackend } from '@/qv-base/testing/backend'
import { useRuleEditor } from './useRuleEditor'

const maps = 'GET /ai-voice/model/rule-map'
const word = (ruleName: string, id?: string) => ({ id, ruleName, ruleValue: ruleName })
let backend: ReturnType<typeof useBackend>
let ends: (() => void)[]

function open(isShown = true) {
  // A page with shown set to false plays the one that lies below another on the stack.
  const page = makePage('')
  page.shown.value = isShown
  let editor!: ReturnType<typeof useRuleEditor>
  // Mounting runs setup at once, so editor is assigned before open returns it.
  const app = createApp({ setup: () => ((editor = useRuleEditor()), () => null) })
  app.provide(pageKey, page).mount(document.createElement('div'))
  ends.push(() => app.unmount())
  return editor
}
/**
 * Lets a timer turn pass, so that promise chains which are ready run on before the test looks.
 */
const settle = () => vi.waitFor(() => new Promise(done => setTimeout(done)))

// The model has category 3, which the settings list as needing approval, so a successful save ends
// in "sendSuccess".
beforeEach(() => {
  ends = []
  backend = useBackend({
    // Only set 0 has words, so an item opened without hasLabel must end up with that set.
    [maps]: ({ data }) => ({
      data: data.hasLabel ? {} : { positiveRuleMapList: [word(`词${data.speechId}`, '1')] },
    }),
    'GET /ai-voice/model/detail/by-speech-id': { data: { id: '43', modelCategory: 3 } },
    'GET /ai-voice/sysConfig': {
      data: { modelApproval: '1', modelApprovalCfg: { modelCategoryList: ['3'] } },
    },
    'POST /ai-voice/model/release/v2/check': { data: 'allow' },
  })
})
afterEach(() => {
  ends.forEach(end => end())
  backend.end()
})

it('opens on the page on top, with the set that has words, and saves that one', async () => {
  const below = open(false)
  const { visible, words, confirm, addItemAction, deleteItem, status, isLocked } = open()
  const refreshed = vi.fn()
  ends.push(events.on('reflashRule', refreshed))
  events.emit('openpop', { speechId: 'a' })
  await settle()
  expect([below.visible.value, visible.value, words.positiveRuleMapList[0].ruleName]).toEqual([
    false,
    true,
    '词a',
  ])

  // One positive word is left, so this delete is refused and the word is still in the saved list
  // below. The negative list may become empty.
  deleteItem('positiveRuleMapList', 0)
  expect(backend.toasts).toEqual(['提示词不能少于1个'])
  addItemAction('negativeRuleMapList', word('新'))
  deleteItem('negativeRuleMapList', 0)
  addItemAction('positiveRuleMapList', word('新'))
  await confirm()
  expect(backend.requests.at(-1)!.data).toEqual({
    speechId: 'a',
    hasLabel: 0,
    positiveRuleMapList: [word('词a', '1'), word('新')],
    negativeRuleMapList: [],
  })
  expect(refreshed).toHaveBeenCalledOnce()
  // This kind of model changes only when somebody has agreed.
  expect([visible.value, status.value, isLocked.value]).toEqual([true, 'sendSuccess', true])
})

it('never shows the words of one item under another', async () => {
  const { words } = open()
  const answer = backend.answers[maps] as (request: any) => object
  let late = () => {}
  // Holds back the answer for "slow" alone, until late() releases it after item b has opened.
  backend.answers[maps] = request =>
    request.data.speechId === 'slow'
      ? new Promise(done => (late = () => done(answer(request))))
      : answer(request)
  events.emit('openpop', { speechId: 'slow', hasLabel: 0 })
  await settle()
  events.emit('openpop', { speechId: 'b' })
  await settle()
  late()
  await settle()
  expect(words.positiveRuleMapList[0].ruleName).toBe('词b')
})

it('locks no other item when a save ends after its popup was closed', async () => {
  const { visible, status, confirm } = open()
  let answer = () => {}
  backend.answers['POST /ai-voice/model/rule-map'] = () => new Promise(done => (answer = () => done({})))
  events.emit('openpop', { speechId: 'a' })
  await settle()
  // The save of item a hangs while b opens. When it ends it must neither close the popup of b nor
  // mark b as sent, so b keeps the "allow" of its own check.
  const saved = confirm()
  await settle()
  visible.value = false
  events.emit('openpop', { speechId: 'b' })
  await settle()
  answer()
  await saved
  expect([visible.value, status.value]).toEqual([true, 'allow'])
})

it('locks the words only when the server says so, and asks again after a failure', async () => {
  const { status, statusError, isChecking, isLocked, retryStatus } = open()
  const check = 'POST /ai-voice/model/release/v2/check'
  backend.answers[check] = new Error('request:fail')
  events.emit('openpop', { speechId: 'a' })
  await settle()
  expect([statusError.value, isLocked.value, isChecking.value]).toEqual(['网络开小差～', false, false])
  // None of these is the running state; null becomes an empty status and locks nothing either.
  for (const data of ['not', 'NONE', '1', null]) {
    backend.answers[check] = { data }
    await retryStatus()
    expect([data, isLocked.value]).toEqual([data, false])
  }
  backend.answers[check] = { data: 'approving' }
  const retried = retryStatus()
  // The flag is set before the first await, so it is true without settling.
  expect(isChecking.value).toBe(true)
  await retried
  expect([statusError.value, status.value, isLocked.value]).toEqual(['', 'approving', true])
})

it('stays closed without words, and open with them after a refused save', async () => {
  const { visible, words, confirm } = open()
  // Two empty lists count as an answer but hold no words, so the popup stays shut.
  backend.answers[maps] = { data: { positiveRuleMapList: [], negativeRuleMapList: [] } }
  events.emit('openpop', { speechId: 'a' })
  await settle()
  expect(visible.value).toBe(false)

  // Negative words alone are enough to open the popup.
  backend.answers[maps] = { data: { negativeRuleMapList: [word('不算', '2')] } }
  backend.answers['POST /lunex-ai-voice/model/rule-map'] = { code: '500', msg: '保存失败' }
  backend.answers['GET /lunex-ai-voice/model/rule-map'] = backend.answers[maps]
  events.emit('openpop', { speechId: 'a', voiceApiPrefix: 'lunex' })
  await settle()
  expect([visible.value, words.positiveRuleMapList]).toEqual([true, []])
  await confirm()
  expect([visible.value, backend.toasts]).toEqual([true, ['保存失败']])
})
