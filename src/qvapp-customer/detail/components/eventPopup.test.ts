/*
 * Checks how a popup title is split into lines and which page a review opens. The target depends
 * on two answers, the customer's current stage and the last review, so each case sets both and
 * compares the resulting address or toast.
 */
import { afterEach, beforeEach, expect, it } from 'vitest'
import { useBackend } from '@/qv-base/testing/backend'
import { level2TitleText, reviewTarget } from './eventPopup'

let backend: ReturnType<typeof useBackend>
beforeEach(() => (backend = useBackend()))
afterEach(() => backend.end())

// The missing title falls back to a text whose comma becomes the break. A title that already has a
// line break keeps its comma.
it.each([
  [undefined, '录音已上传\n请选择沟通类型'],
  ['a，b，c', 'a\nb\nc'],
  ['a,b', 'a\nb'],
  ['2026-12-01 10:00:00  林晓', '2026-12-01 10:00:00\n林晓'],
  ['a\nb，c', 'a\nb，c'],
])('breaks the title %s', (title, text) => expect(level2TitleText(title)).toBe(text))

const page = (name: string, query: string) => `/qvapp-beta/guest-reception-sop/${name}?${query}`
/**
 * The visits differ on purpose: 61 comes from the stage and 60 from the last review, so the
 * address shows which one was used.
 */
const at = { stage: 2, bizId: '61' }
const sop = { id: '38', visitId: '60' }
// An open review goes on with its own visit 60, and a voice review at stage 1 moves to stage 2. A
// finished typed one needs the stage's visit, so without it only the toast is left.
it.each<[name: string, type: 3 | 4, at: object | undefined, sop: object, target: string | undefined]>([
  ['a typed one', 4, at, {}, page('index', 'id=1&customerId=2&visitId=61&stage=1&type=4')],
  ['the open typed one', 4, at, sop, page('index', 'id=1&customerId=2&visitId=60&stage=1&type=4&sopId=38')],
  ['no typed one without a visit', 4, undefined, { ...sop, sopFinished: true }, '无需盘客'],
  ['one by voice', 3, at, {}, page('splash', 'id=1&customerId=2&visitId=61&stage=2&type=3')],
  [
    'the next stage by voice',
    3,
    undefined,
    { ...sop, stage: 1 },
    page('splash', 'id=1&customerId=2&stage=2&sopId=38&visitId=60&type=3'),
  ],
  ['the record while it is analysed', 3, at, { ...sop, stage: 3 }, page('record', 'id=38&vorId=1')],
  [
    'a new one after the analysis',
    3,
    at,
    { ...sop, stage: 3, analysisFinished: true },
    page('splash', 'id=1&customerId=2&visitId=61&stage=2&type=3'),
  ],
])('opens %s', async (_, type, stage, last, expected) => {
  // A failed stage answer only means that no visit is known.
  backend.answers['POST /panke/panke/sop/v2/1/stage'] = stage ? { data: stage } : { code: '500' }
  backend.answers['GET /panke/panke/sop/last-panke-sop'] = { data: last }
  const target = await reviewTarget(type, '1', '2')
  expect(target && ('url' in target ? target.url : target.toast)).toBe(expected)
})

it('opens nothing when the last review is not known', async () => {
  backend.answers['GET /panke/panke/sop/last-panke-sop'] = { code: '500' }
  // Undefined, unlike the toast, says that nothing could be decided.
  expect(await reviewTarget(4, '1')).toBeUndefined()
})
