/*
 * Computes study figures for the estate in the caller's session: a ranking of users, a 14-day
 * overview of one set, its update log, and the users behind a single day. Each figure starts from
 * `inProject`, which narrows the shared `studies` list, then goes through `grouped` and is reduced
 * by `totals`, `readRateOf` or `averageRate`. Nothing is stored here, so the figures follow new
 * sittings at once.
 */
import type {
  RhetoricRankEntry,
  RhetoricStudyDetail,
  RhetoricStudyRow,
} from '@/qvapp-aicard/marketing/api/rhetoric'
import { type Call, defineService } from '#backend/server/service'
import { people } from '#backend/world/people'
import { dayAt } from '#backend/world/time'
import { requireTalk } from '../recording/rhetoric'
import { kindOf, readRateOf, studies, type Study, updatesOf } from './rhetoricSets'

/**
 * Without a `setId`, the sittings of all sets in the estate are returned.
 */
const inProject = ({ session }: Call, setId?: string) =>
  studies.filter(study => study.estateId === session.estateId && (!setId || study.setId === setId))
/**
 * Only the first ten characters of the date count, so the "23:59:59" stamps from the study detail
 * can be sent back for the drill-down.
 */
const onDay = (sittings: Study[], date: string) =>
  sittings.filter(({ time }) => time.startsWith(date.slice(0, 10)))
const totals = (sittings: Study[]) => ({
  studyNumber: sittings.length,
  studyDuration: sittings.reduce((sum, { seconds }) => sum + seconds, 0),
})
/**
 * Groups are built from ids that occur in the sittings, so none is empty and `own[0]` always
 * exists.
 */
const grouped = (sittings: Study[], key: 'userId' | 'setId') =>
  [...new Set(sittings.map(study => study[key]))].map(id => sittings.filter(study => study[key] === id))
/**
 * Each group counts with its best rate: 40 and 75 average to 57.5, rounded to 58. `|| 1` makes the
 * result 0, not NaN, when there are no groups.
 */
const averageRate = (groups: Study[][]) =>
  Math.round(groups.reduce((sum, group) => sum + readRateOf(group), 0) / (groups.length || 1))

export default defineService({
  'GET /ai-voice/app/standard/rhetoric/rank-list': (call): RhetoricRankEntry[] =>
    grouped(inProject(call), 'userId')
      .map(own => {
        // The read rate averages over the sets this user has opened; unopened sets don't pull it
        // down.
        const { id, name, avatar } = people.get(own[0].userId)
        return {
          saleId: id,
          saleName: name,
          saleAvatar: avatar,
          learnMinute: Math.round(totals(own).studyDuration / 60),
          lookCount: own.length,
          readRate: averageRate(grouped(own, 'setId')),
        }
      })
      .sort((a, b) => b.learnMinute - a.learnMinute)
      .slice(0, 10),
  'GET /ai-voice/app/standard/rhetoric/study-detail': (call): RhetoricStudyDetail => {
    const set = requireTalk(call.query.id)
    const sittings = inProject(call, set.id)
    // Runs from 13 days ago to today, oldest first. Days without sittings stay in the list with
    // zero totals.
    const dates = Array.from({ length: 14 }, (_, at) => dayAt(at - 13, '00:00').slice(0, 10))
    return {
      rhetoricInfoName: set.rhetoricInfoName,
      ...kindOf(set),
      allStudyNumber: sittings.length,
      allStudyDuration: totals(sittings).studyDuration,
      avgReadRate: averageRate(grouped(sittings, 'userId')),
      details: dates.map(date => ({ date: `${date} 23:59:59`, ...totals(onDay(sittings, date)) })),
    }
  },
  'GET /ai-voice/app/standard/rhetoric/update-detail': ({ query }) =>
    updatesOf(requireTalk(query.id)).map(({ user, ...update }) => ({ ...update, userName: user.name })),
  'POST /ai-voice/app/standard/rhetoric/drill-down': (call): RhetoricStudyRow[] =>
    grouped(onDay(inProject(call, requireTalk(call.body.id).id), String(call.body.date)), 'userId').map(
      own => {
        const person = people.get(own[0].userId)
        return {
          userId: person.id,
          userName: person.name,
          userAvatar: person.avatar,
          teamName: people.teamOf(person)?.name,
          ...totals(own),
          readRate: readRateOf(own),
        }
      },
    ),
})
