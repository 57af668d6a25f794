/*
 * Runs the checks that stand before the visit form against canned server answers. The outcome is
 * read from two places: the queries of the routes handed to the mocked `openPage`, and the
 * `visible` flags of the popups. A check that passes opens a route, and one that stops leaves the
 * list of routes empty.
 */
import { afterEach, expect, it, vi } from 'vitest'
import { effectScope } from 'vue'
import { openPage } from '@/platform/pages'
import { answerWith, failsWith } from '@/qvapp-vrz/testing/answerWith'
import { queryOf } from '../util/routes'
import { useVisitMatching } from './useVisitMatching'

vi.mock('@/platform/dialogs')
// Keeps the rest of the module real, because the code under test also builds its routes with it.
vi.mock('@/platform/pages', async original => ({ ...(await original()), openPage: vi.fn() }))
// `opened` reads the recorded calls, so routes from one test would otherwise be counted in the
// next.
afterEach(() => vi.resetAllMocks())

const opened = () => vi.mocked(openPage).mock.calls.map(([url]) => queryOf(url))
/**
 * The default `interceptStatus` of 2 doesn't lead to the prompt; a case has to pass 1 to ask for
 * it.
 */
const report = (judgeStatus: number, interceptStatus = 2) => ({
  reportInfo: { repId: '7', judgeStatus, interceptStatus },
  ruleJudgment: 1,
})

// Each case gives the server's answer, the routes expected to open and the popup expected to show.
// Without a report the route goes through untouched, so the empty `repId` survives; with one, it
// is overwritten by '7'. The case `report(0, 1)` shows that an unjudged report leads to the list
// even when its `interceptStatus` is 1.
it.each([
  ['no report', { data: null }, [{ repId: '' }], ''],
  ['a failed request', failsWith('-98'), [{ repId: '' }], ''],
  [
    'a judged report, on a route with an empty repId',
    { data: [report(1)] },
    [{ repId: '7', ruleJudgment: '1' }],
    '',
  ],
  ['a protected report', { data: [report(1, 1)] }, [], 'prompt'],
  ['a report that is not judged', { data: [report(0, 1)] }, [], 'list'],
  ['two reports', { data: [report(1), report(1)] }, [], 'list'],
])('checks %s', async (_, answer, routes, popup) => {
  answerWith({ '/get-rep-info-to-agent': answer })
  const { navigateEdit, prompt, reportList } = useVisitMatching()
  await navigateEdit('/form?repId=', '13900000001')
  expect([opened(), prompt.visible ? 'prompt' : reportList.visible ? 'list' : '']).toEqual([routes, popup])
})

it.each([
  ['goes on without the list of similar reports', { '/rep-info-phone': failsWith('500') }, 1],
  ['stops when the check for an open visit fails', { '/v1/phone': failsWith('500') }, 0],
])('%s', async (_, answers, forms) => {
  answerWith(answers)
  await useVisitMatching().checkQuotes('sddj', '/form', '13900000001')
  expect(opened()).toHaveLength(forms)
})

// Each entry point is held at a different request, so the departure is tested at three separate
// waits.
it.each<[string, (matching: ReturnType<typeof useVisitMatching>) => Promise<unknown>]>([
  ['/rep-info-phone', matching => matching.checkQuotes('sddj', '/form', '13900000001')],
  ['/v1/phone', matching => matching.createVisit({ repPhone: '13900000001' }, { pageSource: 'sddj' })],
  ['/get-rep-info-to-agent', matching => matching.navigateEdit('/form', '13900000001')],
])('opens nothing when the user has left before %s answers', async (end, check) => {
  let answer = (_: unknown) => {}
  const sent = answerWith({ [end]: () => new Promise(resolve => (answer = resolve)) })
  const scope = effectScope()
  const matching = scope.run(useVisitMatching)!
  const done = check(matching)
  // The scope may stop only once the request is out; earlier, the test would not cover an answer
  // that comes too late.
  await vi.waitFor(() => expect(sent(end)).toHaveLength(1))
  scope.stop()
  answer(null)
  await done
  expect(opened()).toEqual([])
})

// A single unjudged report opens the list, which remembers the route. Choosing no report then
// removes `repId=5` and adds `isNatural`.
it('drops the report of a natural visit', async () => {
  answerWith({ '/get-rep-info-to-agent': { data: [report(0)] } })
  const matching = useVisitMatching()
  await matching.navigateEdit('/form?repId=5', '13900000001')
  await matching.chooseReport()
  expect(opened()).toEqual([{ isNatural: '1' }])
})

// The last column holds the `reVisit` value of each opened form: [] means that the notice came
// instead, [undefined] a form without the mark, and ['1'] a form marked as a repeat.
it.each([
  ['sddj', { status: 0 }, []],
  ['sddj', { status: 2 }, []],
  ['sddj', { status: 3 }, ['1']],
  ['sddj', { status: null, oppId: '9' }, ['1']],
  // The pending visit that is edited is no repeat of itself.
  ['zzdj', { status: 0 }, [undefined]],
  ['zzdj', { status: 2 }, []],
  ['zzdj', { status: null, oppId: '9' }, ['1']],
])('stops a chosen customer only at another open visit: %s %j', async (pageSource, record, forms) => {
  answerWith({ '/v1/phone': record })
  const { createVisit, notice } = useVisitMatching()
  await createVisit({ repPhones: ['13900000001'] }, { pageSource })
  expect([notice.visible, opened().map(({ reVisit }) => reVisit)]).toEqual([!forms.length, forms])
})
