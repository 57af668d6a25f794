/*
 * Builds recording addresses and splits them again, so the expectations cover the query as it
 * stands in the URL. The two readers of that query are given plain route objects instead, with no
 * URL in between.
 */
import { describe, expect, it } from 'vitest'
import { splitUrl } from '@/platform/pages'
import { buildVoiceDetailRoute, recordingIds, recordingSourceKind } from './voiceDetailRoute'

/**
 * The values stay percent-encoded, which is why the ids 7 and 8, joined by a comma, are expected
 * as `7%2C8`.
 */
const queryOf = (url: string) => splitUrl(url).query

describe('the route of a recording', () => {
  it.each([
    ['one recording', { id: '7' }, { id: '7', sourceTypeId: '7', sourceType: '1' }],
    [
      'several recordings and a moment',
      { id: ['7', 8], startTime: 0 },
      { id: '7%2C8', sourceTypeId: '7', sourceType: '1', startTime: '0' },
    ],
    [
      'a phone call',
      { id: '5', sourceFollowType: 0 },
      { id: '5', sourceTypeId: '5', sourceType: '5', sourceFollowType: '0' },
    ],
    [
      'messages',
      { id: '5', sourceFollowType: '2' },
      { id: '5', sourceTypeId: '5', sourceType: '6', sourceFollowType: '2' },
    ],
    [
      'a live reception, which has no recording yet',
      { sourceType: 4, visitId: '6', virtualId: '8', vorId: undefined },
      { sourceType: '4', visitId: '6', virtualId: '8' },
    ],
  ])('%s', (_, given, query) => expect(queryOf(buildVoiceDetailRoute(given))).toEqual(query))

  // With `1,2` the `sourceTypeId` of 1 is ignored, because the list has two entries; a lone 1 is
  // replaced by 9.
  it.each([
    [{ id: '1,2' }, ['1', '2']],
    [{ id: '1,2', sourceTypeId: '1' }, ['1', '2']],
    [{ id: '1', sourceTypeId: '9' }, ['9']],
    [{ id: '1' }, ['1']],
  ])('plays %o', (route, ids) => expect(recordingIds(route)).toEqual(ids))

  it.each([
    [{ sourceType: '1' }, ['isVisitType']],
    [{ sourceType: '2' }, ['isPankeType']],
    [{ sourceType: '3' }, ['isShareType']],
    [{ sourceType: '4' }, ['isAiReceptionType']],
    [{ sourceType: '5' }, ['isFollowType', 'isPhoneVoiceDetail']],
    [{ sourceType: '6' }, ['isFollowType', 'isChatType']],
    [{ sourceType: '7' }, []],
    [{ sourceType: 'recording-center' }, ['isRecordingCenterType']],
    [{ type: 'outside', token: 't', sourceType: '3' }, ['isOutside', 'isShareType']],
    [{ sourceType: '7', targetUserId: '9' }, ['isStaffVoiceType']],
  ])('%o is told apart', (route, flags) => {
    // Keeps the names of the flags that are on, so a flag set by mistake fails the row just as a
    // missing one does.
    const on = Object.entries(recordingSourceKind(route)).flatMap(([flag, is]) => (is ? [flag] : []))
    expect(on.sort()).toEqual(flags.sort())
  })
})
