/** What lies behind a row of a ranked list: consultants, recorded hits and source texts. */
import type { QuantumAnswers as Answers } from '@/qvapp-quantum/api/answers'
import { byStaff } from '#backend/records/board/figures'
import { resistanceAnalysis, resistanceTexts } from '#backend/records/board/resistance'
import { specialRows } from '#backend/records/board/rows'
import { scopeOf, type Scope } from '#backend/records/board/scope'
import { hitRows, itemsOf, riskRows, speechRows } from '#backend/records/board/speech'
import { fileOf } from '#backend/records/speechHitRecords'
import { defineService, paged, refuse } from '#backend/server/service'
import { world } from '#backend/world'

/** The consultants who have rows, those with the most first. */
const byCount = <T extends { userId: string }>(scope: Scope, all: T[], more?: (rows: T[]) => object) =>
  byStaff(scope, all)
    .filter(({ rows }) => rows.length)
    .map(({ staff, rows }) => ({ ...staff, num: rows.length, ...more?.(rows) }))
    .sort((a, b) => b.num - a.num)

/**
 * Each of the three "user/stat" routes narrows its rows to one subject and hands them to byCount,
 * which groups them by consultant, drops anyone left without rows and sorts by num. The filter
 * therefore has to run first: filtering afterwards would leave num counting rows of other
 * subjects.
 */
export default defineService({
  'POST /quantum/special/visit/user/stat': call => {
    const [scope, { dimension, visitLabel }] = [scopeOf(call), call.body]
    return byCount(
      scope,
      specialRows(scope, dimension).filter(row => row.visitLabel === visitLabel),
    )
  },
  'POST /quantum/sale/hot/words/user/stat': call => {
    const [scope, { dimensionId, ruleName }] = [scopeOf(call), call.body]
    // A missing dimensionId keeps the items of all groups. The value is compared with item.group,
    // because the group name itself serves as the dimension's id.
    const items = itemsOf(1).filter(item => !dimensionId || item.group === dimensionId)
    return byCount(
      scope,
      hitRows(speechRows(scope), items).filter(hit => hit.matches.includes(ruleName)),
    )
  },
  'POST /quantum/risk/user/stat': call => {
    const [scope, { dimension, speechId }] = [scopeOf(call), call.body]
    // Item ids are strings, so speechId is converted before the strict comparison; a number from
    // the request would match nothing. The callback below may read rows[0] because byCount removes
    // consultants without rows before calling it.
    const hits = riskRows(scope, dimension).filter(({ item }) => item.id === String(speechId))
    return byCount(scope, hits, rows => ({
      speechId,
      speechName: rows[0].item.name,
      hitIdList: rows.map(({ hitId }) => hitId),
    }))
  },

  'POST /quantum/speech/hit/detail': ({ body, user }): Answers['speechDetailApi'] => {
    const wanted = new Set<string>(body.hitIdList ?? [])
    // A hit's id is made of its speech item, its recording and its start.
    const sources = new Set([...wanted].map(id => id.split('-', 2).join('-')))
    // Several wanted hits can share one item and recording. The Set reduces them to one source, so
    // "7-31-0" and "7-31-95" both become "7-31" and produce one entry holding two hits.
    return [...sources].flatMap(source => {
      const [speechId, recordingId] = source.split('-')
      const [item, recording] = [world.speechItems.find(speechId), world.recordings.find(recordingId)]
      // Inside flatMap an empty array adds nothing, so a source whose item or recording can't be
      // found is left out of the answer and the rest still come through.
      if (!item || !recording) return []
      // A recording counts as the caller's own if they made it or if the visit it belongs to is
      // theirs. Anyone else must manage the recording's project, and one recording that fails this
      // refuses the whole request instead of being skipped.
      const isOwn = [recording.userId, world.visits.find(recording.visitId)?.userId].includes(user.id)
      if (!isOwn && !world.people.manages(user, recording.estateId)) refuse('403', '暂无权限查看该录音')
      // The hits are worked out again from the recording and then cut down to the requested ids,
      // so an id that matches no current hit simply disappears.
      const hitItemList = world.speechItems.hits(recording, item).filter(({ hitId }) => wanted.has(hitId))
      return { fileId: { ...fileOf(recording), audioId: recording.id }, hitItemList }
    })
  },

  'POST /quantum/data/resistance-point/texts': (call): Answers['geAttentionListApi'] => {
    const { className, page, pageSize } = call.body
    const found = paged(resistanceTexts(scopeOf(call), className), { page, size: pageSize })
    // On page 2 of 3 this is true and on page 3 of 3 it is false, which tells the list when to
    // stop loading.
    return { contents: found.content, more: found.page < found.totalPages }
  },
  'POST /quantum/data/resistance-point/texts/total': (call): Answers['getAttantionTotaleApi'] => ({
    total: resistanceTexts(scopeOf(call), call.body.className).length,
  }),
  'POST /quantum/data/resistance-point/ai': (call): Answers['geAttentionAIApi'] => ({
    aiAnalysis: resistanceAnalysis(scopeOf(call), call.body.className),
  }),
})
