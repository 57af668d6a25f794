/*
 * Serves the talk sets of an estate to their readers: the list, the content of a set, reading
 * progress, home page pins, votes and comments. The content comes from `nodesOf`, and progress,
 * votes and comments are tied to it by node id. Reading progress goes into the shared `studies`
 * list, from which the study figures are also computed. Votes and comments are kept here and
 * looked up by node.
 */
import type { RhetoricComment, RhetoricDetail } from '@/qvapp-aicard/marketing/api/rhetoric'
import { keep } from '#backend/server/kept'
import { type Call, defineService, paged, refuse } from '#backend/server/service'
import { people, type Person } from '#backend/world/people'
import { rhetorics, rhetoricsOf } from '#backend/world/rhetorics'
import { dayAt, minute, msOf, stamp } from '#backend/world/time'
import { requireTalk } from '../recording/rhetoric'
import { pinsOf } from '../workbench/pins'
import { kindOf, nodesOf, readRateOf, studies, updatesOf } from './rhetoricSets'

const member = ({ id, name, avatar }: Person) => ({ id, name, avatar })
/**
 * The result keeps the order of `studies`, where new sittings are pushed at the end, so `.at(-1)`
 * on it gives the user's latest one.
 */
const ownStudies = ({ user, session }: Call, setId: string) =>
  studies.filter(
    study => study.setId === setId && study.userId === user.id && study.estateId === session.estateId,
  )
/**
 * Gives -1 when there is no such pin. Indexing the array with -1 yields undefined, which the GET
 * and POST handlers rely on.
 */
const pinPlace = (call: Call, bizId: string) =>
  pinsOf(call).findIndex(pin => pin.bizId === bizId && pin.type === 'PAGE')

const votes = keep('rhetoric votes', () => new Map<string, Map<string, number>>())
/**
 * The map is created on first access, even by a mere read, so callers can use the result without a
 * check.
 */
function votesOn(nodeId: string) {
  if (!votes.has(nodeId)) votes.set(nodeId, new Map())
  return votes.get(nodeId)!
}
/**
 * A second vote by the same user replaces the first. `void` keeps the Map that `set` returns out
 * of the response.
 */
const vote =
  (value: number) =>
  ({ body, user }: Call) =>
    void votesOn(body.rhetoricContextId).set(user.id, value)

const comments = keep('rhetoric comments', () => [
  {
    id: '485001',
    contextId: nodesOf(rhetorics[0])[2].id,
    userId: '9002',
    content: '先问客户在哪里上班，再讲通勤，效果更好。',
    createTime: dayAt(-2, '11:30'),
  },
])

export default defineService({
  'GET /ai-voice/app/standard/rhetoric/page': call =>
    paged(
      rhetoricsOf(call.session.estateId).map(set => {
        const { user, createTime } = updatesOf(set).at(-1)!
        return {
          id: set.id,
          rhetoricInfoName: set.rhetoricInfoName,
          ...kindOf(set),
          userName: user.name,
          lastUpdateTime: createTime,
          readRate: readRateOf(ownStudies(call, set.id)),
        }
      }),
      call.query,
    ),
  'GET /ai-voice/out/standard/rhetoric/detail': ({ query, origin }): RhetoricDetail => {
    const set = requireTalk(query.id)
    const [author, ...updaters] = updatesOf(set).map(({ user }) => member(user))
    // Takes the numbers out of the text, so "1,3" gives ['1', '3']. Without any digits the result
    // is null or undefined, and nothing is filtered.
    const tags = query.tags?.match(/\d+/g)
    // Headings carry no tag and stay whatever the filter, so passages keep their place under them.
    // The tag itself is stripped from the response.
    return {
      rhetoricInfoName: set.rhetoricInfoName,
      rhetoricInfoCreateByUser: author,
      rhetoricInfoUpdateByUser: updaters,
      contexts: nodesOf(set, origin).flatMap(({ tag, ...node }) =>
        !tag || !tags || tags.includes(tag) ? [node] : [],
      ),
    }
  },
  'GET /ai-voice/app/standard/rhetoric/audio-status': ({ query }) =>
    kindOf(requireTalk(query.id)).ifAnalysis ? 'GENERATING' : 'FINISHED',

  'GET /ai-voice/app/standard/rhetoric/read': call => ({
    rhetoricContextId: ownStudies(call, call.query.infoId).at(-1)?.nodeId,
  }),
  'POST /ai-voice/app/standard/rhetoric/read': call => {
    const { infoId: setId, rhetoricContextId: nodeId } = call.body
    const nodes = nodesOf(requireTalk(setId))
    const own = ownStudies(call, setId)
    // Progress is the node's position in the set: the third of eight gives 38. An unknown node
    // counts as 0, and `|| 0` catches the NaN of an empty set. Taking the maximum with earlier
    // sittings means that scrolling back never lowers it.
    const readRate = Math.max(
      readRateOf(own),
      Math.round(((nodes.findIndex(({ id }) => id === nodeId) + 1) / nodes.length) * 100) || 0,
    )
    const last = own.at(-1)
    const pause = last ? Date.now() - msOf(last.time) : Infinity
    // A report within five minutes of the last one extends that sitting, and the pause counts as
    // reading time: 90 seconds later adds 90. After a longer pause, or on the first visit, a new
    // sitting starts at 1 second.
    if (last && pause < 5 * minute)
      Object.assign(last, {
        nodeId,
        readRate,
        time: stamp(),
        seconds: last.seconds + Math.round(pause / 1000),
      })
    else
      studies.push({
        setId,
        nodeId,
        readRate,
        estateId: call.session.estateId,
        userId: call.user.id,
        time: stamp(),
        seconds: 1,
      })
  },

  'GET /ai-voice/app/standard/rhetoric/rhetoric-detail-top': call =>
    pinsOf(call)[pinPlace(call, call.query.bizId)]?.ifHidden === false,
  'POST /ai-voice/app/standard/rhetoric/rhetoric-detail-top': call => {
    const { bizId, name, icon, path } = call.body
    const known = pinsOf(call)[pinPlace(call, bizId)]
    // A hidden pin is shown again instead of being added a second time.
    if (known) known.ifHidden = false
    else
      pinsOf(call).push({
        id: `7${bizId}`,
        bizId,
        name,
        icon,
        path,
        type: 'PAGE',
        source: 'PAGE',
        preset: 2,
        ifHidden: false,
      })
  },
  'DELETE /ai-voice/app/standard/rhetoric/rhetoric-detail-top': call => {
    const place = pinPlace(call, call.query.bizId)
    // The check is essential: with -1, `splice` would remove the last pin in the list.
    if (place >= 0) pinsOf(call).splice(place, 1)
  },

  'GET /ai-voice/app/standard/rhetoric/feedback': ({ query, user }) => {
    const given = votesOn(query.rhetoricContextId)
    const count = (value: number) => [...given.values()].filter(one => one === value).length
    return { feedback: given.get(user.id) ?? 0, goodCount: count(1), badCount: count(-1) }
  },
  'POST /ai-voice/app/standard/rhetoric/feedback/good': vote(1),
  'POST /ai-voice/app/standard/rhetoric/feedback/bad': vote(-1),

  'GET /ai-voice/out/standard/rhetoric/comments': ({ query }): RhetoricComment[] =>
    comments
      .filter(({ contextId }) => contextId === query.contextId)
      .map(comment => ({
        ...comment,
        userName: people.get(comment.userId).name,
        avatar: people.get(comment.userId).avatar,
      })),
  'POST /ai-voice/standard/rhetoric/comments': ({ body: { contextId, content }, user }) => {
    if (!content) refuse('400', '评论内容不能为空')
    // Ids count on from the last comment in the list, or start at 485001 when it is empty.
    comments.push({
      id: String(Number(comments.at(-1)?.id ?? 485000) + 1),
      contextId,
      content,
      userId: user.id,
      createTime: stamp(),
    })
  },
  'DELETE /ai-voice/standard/rhetoric/comments': ({ query, user }) => {
    // Just the first id of a comma-separated list is used. Someone else's comment gets the same
    // 404 as one that doesn't exist.
    const place = comments.findIndex(({ id, userId }) => id === query.id?.split(',')[0] && userId === user.id)
    if (place < 0) refuse('404', '评论不存在或无权删除')
    comments.splice(place, 1)
  },
})
