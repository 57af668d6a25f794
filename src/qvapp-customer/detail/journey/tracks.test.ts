/*
 * Follows a tracks response from normalizing through the type filter to the row of nodes on
 * screen. One shared list of five tracks is normalized once, and the filter options are derived
 * from it. Filter and row cases compare the resulting track keys as one string, so order is
 * checked along with content. The fixtures must therefore keep their positions and ids.
 */
import { describe, expect, it } from 'vitest'
import {
  columnToOpen,
  filterHeaderTitle,
  isActiveAllChecked,
  reconcileSelection,
  toggleLevel2,
  trackFilterOptions,
  visibleTrackOptions,
  type TrackFilterSelection,
} from './trackFilter'
import {
  chooseActiveTrack,
  collapsedTracks,
  displayedModules,
  displayTrackLabel,
  normalizeSaleUsers,
  normalizeTrackOptions,
  shouldShowDot,
  visitRecordOf,
  type CustomerTrack,
} from './tracks'

/**
 * The payload sits under a field named after the bizType. Each code's name is its upper case, so a
 * title such as C/A reveals which codes produced it.
 */
const contact = (bizType: string, id: string, level1: string, codes: string[]) => ({
  bizType,
  [bizType]: {
    id,
    level1TypeV2Code: level1,
    level2TypeV2: codes.map(code => ({ code, name: code.toUpperCase() })),
  },
})
/**
 * The keys become all_0, interview_1, follow_2, interview_3 and sub_4. Items without an id are
 * numbered by their position, so inserting one here changes the expected strings below.
 */
const tracks = normalizeTrackOptions([
  { bizType: 'all', all: {} },
  contact('visit', '1', 'talk', ['a', 'b', 'c']),
  contact('follow', '2', 'call', ['d', 'e']),
  contact('visit', '3', 'talk', []),
  { bizType: 'sub' },
])
const options = trackFilterOptions(tracks)
const keys = (list: readonly { key: string }[]) => list.map(({ key }) => key).join(' ')

describe('the tracks response', () => {
  // Unusable items are skipped but still count as positions, which is why sign ends up as sign_3.
  // When two items would get the same key, the second has its bizType appended.
  it.each([
    ['a wrapped list', { records: [{ bizType: 'SOP', review: { id: '7' } }] }, 'review_7'],
    [
      'an object by type',
      { all: {}, follow: { id: '2' }, medical_beauty: { id: '3' } },
      'all_0 follow_2 medical_beauty_3',
    ],
    ['items without payload', [null, {}, { bizType: 'follow' }, { bizType: 'sign' }], 'sign_3'],
    [
      'a shared id',
      [contact('visit', '1', '', []), contact('aivoice', '1', '', [])],
      'interview_1 interview_1_aivoice',
    ],
    ['null', null, ''],
  ])('reads %s', (_, answer, expected) => expect(keys(normalizeTrackOptions(answer))).toBe(expected))

  it('keeps type, label and time where the payload has null for them', () => {
    // The fields are null, not missing: simply spreading the payload over the item would wipe out
    // the type, label and time.
    const visit = { id: '1', sourceKey: null, label: null, time: null }
    const [track] = normalizeTrackOptions([{ bizType: 'visit', time: '2025-03-02 10:00:00', visit }])
    expect(track).toMatchObject({ sourceKey: 'visit', label: '面谈', time: '2025-03-02 10:00:00' })
  })

  it('takes the time of a consultation from its payload where the item has none', () => {
    const [track] = normalizeTrackOptions({ medical_beauty: { id: '3', time: '2025-03-02 10:00:00' } })
    expect(track).toMatchObject({ id: '3', time: '2025-03-02 10:00:00' })
  })

  it('reports the latest visit, before any later recording', () => {
    const list = normalizeTrackOptions([
      { bizType: 'visit', time: '2025-03-02 10:00:00', visit: { id: '1', longAudioId: '71' } },
      { bizType: 'visit', time: '2025-03-01 10:00:00', visit: { id: '2' } },
      { bizType: 'aivoice', time: '2025-03-03 10:00:00', aivoice: { id: '3' } },
    ])
    // The visit of 2 March is reported although a recording follows on 3 March, and the older
    // visit 2 does not replace it.
    expect(visitRecordOf(list)).toEqual({ recordAndAudio: true, lastVisitId: '1', longAudioId: '71' })
  })

  it('lists each receptionist once, the main one first', () => {
    // User 1 appears under two different id fields and must be recognised as the same person. The
    // minor user has only a name, which becomes the key, and the empty entry is dropped.
    const answer = {
      list: [{ id: '2' }, { userId: '1' }, {}],
      mainUser: { saleUserId: '1' },
      minorUsers: [{ name: '周' }],
    }
    expect(keys(normalizeSaleUsers(answer))).toBe('1 周 2')
  })
})

describe('the filter', () => {
  // Each row gives the selection, the visible keys and the title. Track interview_3 has no codes,
  // so it needs the whole type: choosing a, b and c one by one leaves it hidden. An empty list, as
  // for call in the fourth row, hides that type.
  it.each<[TrackFilterSelection, string, string]>([
    [{}, keys(tracks), '全部'],
    [{ __none__: true }, 'all_0', '未选择'],
    [{ talk: ['__leaf__'] }, 'all_0 interview_1 interview_3', '面谈'],
    [{ talk: ['c', 'a'], call: [] }, 'all_0 interview_1', 'C/A'],
    [{ talk: ['c', 'b', 'a'], call: ['d', 'e'] }, 'all_0 interview_1 follow_2', 'A/B/C/D…'],
  ])('%j', (selection, visible, title) => {
    expect([keys(visibleTrackOptions(tracks, selection)), filterHeaderTitle(selection, options)]).toEqual([
      visible,
      title,
    ])
  })

  it('keeps a type whose codes are gone, and drops a type without tracks', () => {
    // The type talk survives without codes only because call still has d. Alone, as in the next
    // check, it leaves no filter at all.
    expect(reconcileSelection({ talk: ['gone'], call: ['d', 'gone'], old: ['a'] }, options)).toEqual({
      talk: [],
      call: ['d'],
    })
    expect(reconcileSelection({ talk: ['gone'] }, options)).toEqual({})
  })

  it('outlives a refresh where the types are numbers', () => {
    // The type arrives as the number 20, but selection keys are strings. The option keys have to
    // be strings as well, or the strict comparison during the refresh would drop the type.
    const numbered = trackFilterOptions(normalizeTrackOptions([contact('visit', '1', 20 as never, ['a'])]))
    const selection = toggleLevel2({}, numbered.level1Options[0].key, 'a')
    expect(reconcileSelection(selection, numbered)).toEqual({ 20: ['a'] })
  })

  it.each(['a', '__leaf__'])('narrows to %s, then to nothing', key => {
    const once = toggleLevel2({}, 'talk', key)
    // The second toggle must give the marker and not an empty object, which would show everything
    // again.
    expect([once, toggleLevel2(once, 'talk', key)]).toEqual([{ talk: [key] }, { __none__: true }])
  })

  // With no filter the global column is ticked but talk is not, since none of its codes is listed.
  // The global tick otherwise needs the codes of both types.
  it.each<[TrackFilterSelection, string, boolean]>([
    [{}, '__all__', true],
    [{}, 'talk', false],
    [{ talk: ['a', 'b', 'c'] }, 'talk', true],
    [{ talk: ['a', 'b', 'c'] }, '__all__', false],
    [{ talk: ['a', 'b', 'c'], call: ['d', 'e'] }, '__all__', true],
  ])('ticks "all" for %j in %s: %s', (selection, column, expected) =>
    expect(isActiveAllChecked(selection, options, column)).toBe(expected),
  )

  // An unfiltered or empty choice opens the global column whatever came last. With a choice made,
  // a last column that is not a type gives way to the first type, talk.
  it.each<[TrackFilterSelection, string, string]>([
    [{}, 'call', '__all__'],
    [{ __none__: true }, 'call', '__all__'],
    [{ call: ['d'] }, 'call', 'call'],
    [{ call: ['d'] }, '__all__', 'talk'],
    [{ call: ['d'] }, 'gone', 'talk'],
  ])('opens again for %j after %s on %s', (selection, last, expected) =>
    expect(columnToOpen(selection, options, last)).toBe(expected),
  )
})

describe('the row', () => {
  // Four or three contacts fold to the first and the last, while two stay as they are. The overall
  // track does not use up a place.
  it.each([
    [tracks, 'all_0 interview_1 __toggle__ sub_4'],
    [tracks.slice(1, 4), 'interview_1 __toggle__ interview_3'],
    [tracks.slice(0, 3), 'all_0 interview_1 follow_2'],
  ])('folds %#', (visible, expected) => {
    // The second argument is the number of folded tracks: 5 visible minus 3 shown is 2. With 0 no
    // toggle appears.
    const shown = collapsedTracks(visible, tracks)
    expect(keys(displayedModules(shown, visible.length - shown.length))).toBe(expected)
  })

  // The last case knows only interview_1, so both interview_3 and sub_4 are new. The new visit
  // takes over even though the active follow_2 still exists.
  it.each([
    ['keeps the active track', 'follow_2', undefined, 'follow_2'],
    ['falls back to the overall track', 'gone', undefined, 'all_0'],
    ['prefers a new visit to a new deal', 'follow_2', new Set(['interview_1']), 'interview_3'],
  ])('%s', (_, active, known, expected) =>
    expect(chooseActiveTrack(tracks, active, known)?.key).toBe(expected),
  )

  it('shortens the label of a node with many types', () => {
    // The track has three types: the short form keeps two, and the flag asks for all of them.
    expect([displayTrackLabel(tracks[1]), displayTrackLabel(tracks[1], true)]).toEqual(['A/B...', 'A/B/C'])
  })

  // Changes are laid over a visit that shows no dot by itself. A null interflow marks it but 0
  // does not, and audioSpecial has no effect in the case that also lists a recording. Empty types
  // mark a visit, but not the consultation in the last row.
  it.each<[Partial<CustomerTrack>, boolean]>([
    [{ level2TypeV2: [] }, true],
    [{}, false],
    [{ audioSpecial: 'true' }, true],
    [{ interflow: null }, true],
    [{ interflow: 0, audioId: ['7'], audioSpecial: true }, false],
    [{ sourceKey: 'medical_beauty', level2TypeV2: [], visitSpecial: 0 }, false],
  ])('marks %j: %s', (change, expected) => expect(shouldShowDot({ ...tracks[1], ...change })).toBe(expected))
})
