/*
 * Lists recordings that colleagues share as cases and shows who viewed or listened to them. Sample
 * shares are added first, built from finished visit recordings of one estate. The page route then
 * selects shares by estate and by sender or recipient and turns each into a record for the viewer.
 * The browse route compares the people logged on a share with its totals, and the surplus appears
 * as outside visitors.
 */
import type { CaseBrowseRecord, ShareCaseRecord } from '@/qvapp-aicard/voiceShareList/api'
import { keep } from '#backend/server/kept'
import { defineService, paged, refuse } from '#backend/server/service'
import { people } from '#backend/world/people'
import { recordings } from '#backend/world/recordings'
import { type Share, shares } from '#backend/world/shares'
import { later, minute, toMinute } from '#backend/world/time'

const remarks = [
  '开场先问居住人口，再带看户型，节奏很好',
  '客户嫌贵时没有急着让价，值得借鉴',
  '',
  '二次邀约给了两个时间让客户选',
]

keep('sample cases', () => {
  const colleagues = ['9001', '9002', '9011', '9012', '9013', '9014', '9015']
  const visits = recordings
    .ofEstate('1101')
    .filter(({ kind, status, talk, userId }) => kind === 'visit' && status === 4 && talk && userId !== '9001')
  // Takes at most twelve recordings after the first twenty; with twenty or fewer there are no
  // samples.
  return visits.slice(20, 32).map((recording, at) => {
    // Samples 0, 3, 6 and 9 are shared by 9002, the others by the person who made the recording.
    const userId = at % 3 ? recording.userId : '9002'
    const toUserIds = colleagues.filter(id => id !== userId)
    // The start moves with the sample, giving four, three or two viewers in turn.
    const viewedBy = toUserIds.slice(at % 3, 4)
    const listenedBy = viewedBy.slice(1)
    // views is one above the number of viewers, so each sample shows one outside view, while
    // listens matches its list exactly.
    return shares.add({
      recordingId: recording.id,
      userId,
      remark: remarks[at % 4],
      createTime: later(recording.endTime, minute),
      toUserIds,
      viewedBy,
      listenedBy,
      views: viewedBy.length + 1,
      listens: listenedBy.length,
    })
  })
})

function caseRecord(share: Share, viewerId: string): ShareCaseRecord {
  // The recording must exist. The page route ensures this by first dropping shares whose recording
  // cannot be found.
  const recording = recordings.find(share.recordingId)!
  const sharer = people.get(share.userId)
  // Without an endTime the whole recording is shared and its full duration is shown; otherwise the
  // length of the excerpt. A sharer's own case always counts as read.
  return {
    caseShareRecordId: share.id,
    audioId: recording.id,
    hasAll: !share.endTime,
    shareConfig: share.shareConfig,
    shareUserName: sharer.name,
    userHeadUrl: sharer.avatar,
    hasRead: share.userId === viewerId || share.viewedBy.includes(viewerId),
    shareCaseTime: share.endTime ? share.endTime - share.beginTime : recording.duration,
    remark: share.remark,
    userName: people.find(recording.userId)?.name,
    startTime: toMinute(recording.startTime),
    browseNum: share.views,
    receiveNum: share.listens,
    createTime: toMinute(share.createTime),
  }
}

export default defineService({
  'POST /ai-voice/app/share/case/page': ({ body, user, session }) => {
    // Type 2 lists what the user shared, any other type what was shared with them. Filtering makes
    // a new array, so the sort does not disturb the store.
    const listed = shares
      .all()
      .filter(share => recordings.find(share.recordingId)?.estateId === session.estateId)
      .filter(share =>
        Number(body.type) === 2 ? share.userId === user.id : share.toUserIds.includes(user.id),
      )
      .sort((a, b) => b.createTime.localeCompare(a.createTime))
    return paged(
      listed.map(share => caseRecord(share, user.id)),
      body,
    )
  },
  'GET /ai-voice/app/share/case/browse': ({ query }): CaseBrowseRecord => {
    const share = shares.find(query.caseShareRecordId) ?? refuse('404', '分享已被取消')
    // Type '2' asks about listeners, anything else about viewers; the list and its total must come
    // from the same kind.
    const [visits, total] =
      query.type === '2' ? [share.listenedBy, share.listens] : [share.viewedBy, share.views]
    // An id may occur several times in visits, and num counts the repeats.
    const row = (id: string) => ({
      id,
      name: people.find(id)?.name,
      avatar: people.find(id)?.avatar,
      num: visits.filter(one => one === id).length,
    })
    // Visits in the total that have no colleague behind them: 5 views with 4 logged leave 1.
    // hasStaff '1' suppresses the row.
    const outsiders = query.hasStaff === '1' ? 0 : total - visits.length
    // The Set gives each visitor one row. Recipients who have not visited go to saleUserList,
    // where num is 0.
    return {
      shareCaseInfoList: [
        ...[...new Set(visits)].map(row),
        ...(outsiders > 0 ? [{ id: '', name: '外部访客', num: outsiders }] : []),
      ],
      saleUserList: share.toUserIds.filter(id => !visits.includes(id)).map(row),
    }
  },
})
