/*
 * Tests the helpers around sale notes: the query made from a staff member and a stored filter, the
 * actions and upload facts of a note, and sharing. The first group runs tables of inputs and
 * expected results. The sharing tests run useNoteShare against a fake backend, inside an
 * effectScope because no component is there to own it.
 */
import { afterEach, beforeEach, describe, expect, it, onTestFinished, vi } from 'vitest'
import { effectScope } from 'vue'
import { persistPrefix } from '@/constants/storage'
import { copyText } from '@/platform/share'
import { storage } from '@/platform/storage'
import { useBackend } from '@/qv-base/testing/backend'
import { getSaleRecordingFilter } from '@/qvapp-beta/utils/storage'
import { setCardPermission } from '@/utils/cardPermission'
import { noteQueryOf } from '../useSaleNotes'
import { noteActions } from './noteActions'
import { normalizeTargetUserId, normalizeTargetUserName } from './targetUser'
import { uploadFacts } from './uploadFacts'
import { useNoteShare } from './useNoteShare'

// The mock waits for the promised link, so a link that fails makes the copying fail too.
vi.mock('@/platform/share', () => ({ copyText: vi.fn(async (text: Promise<string>) => void (await text)) }))

it('normalises the staff member of the query', () => {
  // ' 123 ' is merely trimmed, but leading zeros, fractions and 2 ** 53, which is past the safe
  // integers, give ''.
  const ids = [42, ' 123 ', 0, -3, 1.5, 2 ** 53, ' 007 ', '12a', undefined]
  expect(ids.map(normalizeTargetUserId)).toEqual(['42', '123', '', '', '', '', '', '', ''])
  // '100%' is no valid escape sequence and comes through unchanged instead of throwing.
  expect(['%E8%AE%B8%E8%AF%BA ', '100%', ' '].map(normalizeTargetUserName)).toEqual(['许诺', '100%', ''])
})

it.each([
  ['not JSON', {}],
  ['{"clear":true}', {}],
  ['[{"fieldCode":"warn","defVal":["",""]},{"fieldCode":"level","defVal":["A","",0]}]', { level: 'A,0' }],
  ['[{"fieldCode":"moreAudioStatus","defVal":["1",""]}]', { moreAudioStatus: ['1', ''] }],
])('turns the stored filter %s into the query', (stored, fields) => {
  storage.set(`${persistPrefix}_AI_PANKE_SALE_RECORDING_FILTER`, stored)
  // Text that isn't JSON and an object in place of a list both leave these defaults. In a joined
  // field empty strings drop out but 0 stays, so ["A","",0] gives 'A,0'; moreAudioStatus remains
  // an array.
  const unfiltered = { moreAudioStatus: [], warn: '', visitGroup: '', hasBind: '' }
  expect(noteQueryOf(getSaleRecordingFilter())).toEqual({ ...unfiltered, ...fields })
})

it.each([
  [[], {}, 'bind order detail'],
  [['*'], { cutting: true }, 'share bind order detail'],
  [['*'], { noCut: true }, 'share bind order detail delete'],
])('with the permissions %j, a note %j offers: %s', (codes, note, offered) => {
  // Permissions are shared state, so each row sets its own.
  setCardPermission(codes)
  const usable = noteActions({ id: '1', ...note }).filter(({ disabled }) => !disabled)
  expect(usable.map(({ type }) => type).join(' ')).toBe(offered)
})

// The waits lie on both sides of the limit: 1,800,000 ms are exactly 30 minutes and not yet long.
// Missing audio without a reason still counts as a normal upload with progress.
it.each([
  [
    { allDuration: 0, nowUploadDuration: 300_000 },
    { uploadedMinutes: 0, percent: '0%' },
  ],
  [
    { allDuration: 150_000, nowUploadDuration: 400_000 },
    { uploadedMinutes: 2, percent: '100%', estimate: '2分钟30秒（预估）' },
  ],
  [{ waitDuration: 1_800_000 }, { isLongWait: false }],
  [
    { waitDuration: 1_800_001, audioStatus: 'NO_AUDIO' },
    { isLongWait: true, hasProgress: true, cause: '' },
  ],
  [
    { audioStatus: 'NO_AUDIO', abnormalAudioReason: 'NO_OPEN' },
    { hasProgress: false, cause: '无录音：接待时，销售未开启接待' },
  ],
  [{ audioStatus: 'DELAYED_OPEN' }, { cause: '人为延误：' }],
])('describes the upload %j', (item, facts) => expect(uploadFacts({ id: '1', ...item })).toMatchObject(facts))

it('offers colleagues for the note tapped last, also when an earlier one is answered later', async () => {
  // Keeps the resolver of each open request under its note's id, so that the test can answer in
  // its own order.
  const answers: Record<string, (response: object) => void> = {}
  const backend = useBackend({
    'POST /ai-voice/app/share/case/create': ({ data }) =>
      new Promise(resolve => (answers[data.audioId] = resolve)),
  })
  onTestFinished(backend.end)
  const { state, onItemShare } = effectScope().run(() => useNoteShare(() => {}))!
  const shares = ['1', '2'].map(id => onItemShare({ id }, { type: 'shareFriend' }, '', ''))
  await vi.waitFor(() => expect(Object.keys(answers)).toEqual(['1', '2']))
  // Note 2 is answered first; the late answer for note 1 must not replace it in the state.
  for (const id of ['2', '1']) answers[id]({ data: `case ${id}` })
  await Promise.all(shares)
  expect(state).toMatchObject({ voiceInfo: { caseShareRecordId: 'case 2' }, showSelectMemberPopup: true })
})

it('sends colleagues the description, or else the title, and keeps the sheet until they are chosen', async () => {
  const remarks: string[] = []
  const backend = useBackend({
    'POST /ai-voice/app/share/case/create': ({ data }) => (remarks.push(data.remark), { data: '78' }),
  })
  onTestFinished(backend.end)
  const onShared = vi.fn()
  const { onItemShare } = effectScope().run(() => useNoteShare(onShared))!
  await onItemShare({ id: '1' }, { type: 'shareFriend' }, '标题', '描述')
  await onItemShare({ id: '1' }, { type: 'shareFriend' }, '标题', '')
  expect(remarks).toEqual(['描述', '标题'])
  // Sharing with colleagues ends at the popup for choosing them, before onShared.
  expect(onShared).not.toHaveBeenCalled()
})

describe('copying a link', () => {
  const token = 'GET /ai-voice/out/share/case/token'
  let backend: ReturnType<typeof useBackend>
  beforeEach(() => {
    backend = useBackend({
      'POST /ai-voice/app/share/case/create': { data: '78' },
      'POST /shorturl/create': { data: { shortUrl: 'https://s.example/a' } },
    })
  })
  afterEach(() => backend.end())

  it.each([
    [{ data: 'abc' }, 1],
    [{ data: null }, 0],
    [{ code: '500', msg: '服务异常' }, 0],
  ])('needs a token: %j', async (response, shares) => {
    // The record and the short link succeed in every row, so the token alone decides the outcome.
    backend.answers[token] = response
    const onShared = vi.fn()
    // Awaited without a catch, so this also shows that a failed link doesn't reject towards the
    // caller.
    await effectScope().run(() =>
      useNoteShare(onShared).onItemShare({ id: '1' }, { type: 'copyLink' }, '', ''),
    )
    expect(onShared).toHaveBeenCalledTimes(shares)
  })
  it('begins at once and goes on when the page is left meanwhile', async () => {
    backend.answers[token] = { data: 'abc' }
    const onShared = vi.fn()
    const scope = effectScope()
    // Forgets the calls of the earlier rows before counting.
    vi.mocked(copyText).mockClear()
    // Not awaited yet, because the next check is about what happens synchronously within the call.
    const shared = scope.run(() =>
      useNoteShare(onShared).onItemShare({ id: '1' }, { type: 'copyLink' }, '', ''),
    )
    // iPhones copy only what begins within the tap.
    expect(copyText).toHaveBeenCalledOnce()
    // Vue stops a component's scope when it unmounts, which is what leaving the page amounts to
    // here.
    scope.stop()
    await shared
    expect(onShared).toHaveBeenCalledOnce()
  })
})
