/** The record of a guided review, and the sources of a customer's fields. */
import type { CoverField } from '../../../src/qvapp-beta/api/sop'
import { customerRow } from '#backend/records/customerRecords'
import { describeFields, reviewFields, saveField } from '#backend/records/reviewFields'
import { type Call, defineService, paged, refuse } from '#backend/server/service'
import { world } from '#backend/world'
import { comments } from '#backend/world/comments'
import type { Customer } from '#backend/world/customers'
import { whereSaid } from '#backend/world/portrait'
import { reviews } from '#backend/world/reviews'
import { sops, type Sop } from '#backend/world/sops'
import { requireCustomer } from '../customer/customers'

/**
 * Refuses an unknown id with 404 first, then lets requireCustomer decide on the record's customer.
 * Handlers that work on a stored record start here, so they get both or neither.
 */
function requireSop(call: Call, id: unknown) {
  const sop = sops.find(id) ?? refuse('404', '盘客记录不存在或已删除')
  return { sop, customer: requireCustomer(call, sop.vorId) }
}
/**
 * Works from the first review listed for the customer; with no review the result is an empty list,
 * so callers need no check of their own.
 */
function fieldsOf(customer: Customer) {
  const [review] = reviews.ofCustomer(customer)
  return review ? reviewFields(customer, review) : []
}

/**
 * Looks at the visit's first recording alone. The result is falsy when there is no recording or it
 * has no talk, hence the optional chaining in the callers.
 */
function talkOf({ visitId }: Sop) {
  const name = world.recordings.ofVisit(String(visitId))[0]?.talk
  return name && world.talks.get(name)
}
/**
 * Default texts, used until someone edits them. An empty talk summary also falls through `||` to
 * the first eight fields, where the regular expression puts a dash before each non-empty line and
 * leaves blank lines alone.
 */
const written = {
  summary: (customer: Customer, sop: Sop) =>
    talkOf(sop)?.summary || describeFields(fieldsOf(customer).slice(0, 8)).replace(/^(?=.)/gm, '- '),
  // The first step is built from the profile and is there even without a talk; the talk's own next
  // steps follow it.
  followStrategy: ({ name, profile }: Customer, sop: Sop) =>
    [`三天内回访${name}，围绕${profile.focus ?? '本次关注的问题'}补充资料`, ...(talkOf(sop)?.next ?? [])]
      .map(step => `- ${step}`)
      .join('\n'),
}
type TextName = keyof typeof written

/** An AI task goes from 0 over 1 to 2 as it is read. */
function taskStatus(sop: Sop, task: string) {
  // A finished record answers 2 at once for a task that was never counted. A task with a count,
  // even 0, goes on counting.
  if (sop.sopFinished && !(task in sop.tasks)) return 2
  // Reading is what moves the task on: an unset count gives 1 on the first read and 2 on the
  // second, where Math.min holds it.
  return (sop.tasks[task] = Math.min(2, (sop.tasks[task] ?? 0) + 1))
}
/**
 * Builds the handler for one text. The sopSummary route also calls the built handler directly, so
 * everything the handler needs has to come from the call.
 */
const readText = (name: TextName) => (call: Call) => {
  const { sop, customer } = requireSop(call, call.params.sopId)
  const status = taskStatus(sop, name)
  // `??=` writes the default just once, so a text edited by hand survives later reads.
  if (status === 2) sop[name] ??= written[name](customer, sop)
  // The summary becoming ready at stage 3 closes the whole record. From then on taskStatus gives 2
  // straight away for a task not yet read, such as the follow-up strategy.
  if (status === 2 && name === 'summary' && sop.stage === 3)
    Object.assign(sop, { status: 3, analysisFinished: true, sopFinished: true })
  return {
    taskStatus: status,
    [name]: sop[name] ?? '',
    audioDetail: sop.fileId ? { duration: sop.duration } : null,
  }
}
/**
 * The id's key is a parameter because the two edit routes name it differently. The record is
 * looked up before the text is checked, and an empty text is refused before anything is assigned.
 */
const editText = (name: TextName, idKey: string) => (call: Call) => {
  requireSop(call, call.body[idKey]).sop[name] = call.body[name] || refuse('400', '内容不能为空')
}

/** Where the talk names another option than the stored one, the AI proposes it. */
const findings = (customer: Customer) =>
  fieldsOf(customer)
    .filter(({ bizValueType }) => bizValueType === 1)
    .flatMap(({ fieldId, title, value, options = [] }): CoverField[] => {
      // Keeps the options that whereSaid finds for this customer, in option order.
      const heard = options.filter(option => whereSaid(customer, option.value))
      // An option that differs from the stored value wins over one that confirms it. With A stored
      // and both A and B heard, B is proposed with fieldType 1; with A alone heard, A is listed
      // with fieldType 0. With nothing heard the field is left out.
      const found = heard.find(option => option.value !== value) ?? heard[0]
      return found
        ? [
            {
              fieldId,
              fieldName: title,
              fieldType: Number(found.value !== value),
              oldFieldValue: value,
              newFieldValue: found.value,
              valueId: found.valueId,
            },
          ]
        : []
    })
/**
 * The proposals are worked out once and kept on the record, so convertFields can change the same
 * objects later. An empty array counts as present and is not worked out again.
 */
const coverFields = (sop: Sop, customer: Customer) => (sop.coverFields ??= findings(customer)) as CoverField[]

/**
 * The ids are strings counted from 1: A is '1' and D is '4'.
 */
const levels = ['A', 'B', 'C', 'D'].map((value, index) => ({ value, valueId: String(index + 1) }))
/**
 * The internet search pairs these by index with three title endings, so both lists must keep the
 * same length.
 */
const sites = ['城市楼市周刊', '置业问答', '家居研究所']

export default defineService({
  'POST /panke/panke/sop/v2/sopSummary/:sopId': call => {
    // The record before stage 3 is answered without calling readText, so looking at it early does
    // not move the summary task on.
    const { sop, customer } = requireSop(call, call.params.sopId)
    const creatorName = call.world.people.find(sop.userId ?? customer.consultantId)?.name
    if (Number(sop.stage) < 3) return { status: 0, creatorName, taskStatus: 2 }
    // The spread comes first so that the card's own keys would win over it. The strategy is shown
    // here without being stored or counted; its own route does both.
    return {
      ...readText('summary')(call),
      // The review's card in the customer's journey reads these.
      status: 1,
      creatorName,
      duration: sop.duration,
      salesManagerIntentLevel: sop.salesManagerIntentLevel ?? customer.intentLevel,
      followStrategy: sop.followStrategy ?? written.followStrategy(customer, sop),
    }
  },
  'POST /panke/panke/sop/v2/sopFollowStrategy/:sopId': readText('followStrategy'),
  'POST /panke/panke/sop/summary/edit': editText('summary', 'id'),
  'POST /panke/panke/sop/followStrategy/edit': editText('followStrategy', 'sopId'),
  'POST /panke/panke/sop/v2/sopReanalysis': call => {
    const { sop } = requireSop(call, call.body.sopId)
    const name = call.body.taskType === 1 ? 'summary' : 'followStrategy'
    // Setting 0 instead of deleting the key matters: taskStatus looks for the key, so even a
    // finished record counts again and the next two reads give 1 and 2.
    sop.tasks[name] = 0
    // Without this the `??=` in readText would keep the old text. An edit made by hand is dropped
    // with it.
    delete sop[name]
  },
  'POST /panke/panke/sop/addComment': call => {
    // The comment is attached to the customer, not to the record; the target name alone tells
    // whether it was about the strategy or the summary.
    const text = call.body.commentContent || refuse('400', '评论内容不能为空')
    comments.add(requireCustomer(call, call.body.vorId), {
      userId: call.user.id,
      text,
      targetId: '',
      targetName: call.body.businessType ? '跟进策略' : '盘客总结',
    })
  },
  'GET /panke/panke/sop/sop-all-field': call => {
    const { sop, customer } = requireSop(call, call.query.sopId)
    // This task has a count of its own under 'fields', apart from the two texts. The list stays
    // empty until the count reaches 2.
    const status = taskStatus(sop, 'fields')
    return { taskStatus: status, fieldList: status === 2 ? coverFields(sop, customer) : [] }
  },
  'POST /panke/panke/sop/convertFields': call => {
    const { sop, customer } = requireSop(call, call.body.sopId)
    // The empty list stays in place of the proposals, since coverFields replaces only null or
    // undefined.
    if (call.body.ignore) sop.coverFields = []
    // Each accepted field goes to the customer's first listed review. Its proposal then turns into
    // a confirmed one with fieldType 0 and the accepted value as the old one. For a field without
    // a proposal the changes land in a throwaway object.
    for (const { fieldId, fieldValue, valueId } of call.body.fieldList ?? []) {
      saveField(customer, reviews.ofCustomer(customer)[0], { fieldId, value: fieldValue, valueId })
      Object.assign(coverFields(sop, customer).find(field => field.fieldId === fieldId) ?? {}, {
        fieldType: 0,
        oldFieldValue: fieldValue,
      })
    }
  },
  'GET /panke/panke/sop/v1/options/salesPitchIntent': () => ({ options: levels }),
  'POST /panke/panke/sop/v1/options/salesPitchIntent/update': call => {
    // An unknown id is refused before the record is touched. Only the letter is stored, and the
    // summary route prefers it to the customer's own level.
    const level =
      levels.find(({ valueId }) => valueId === call.body.valueId) ?? refuse('400', '意向级别不存在')
    requireSop(call, call.body.sopId).sop.salesManagerIntentLevel = level.value
  },
  'GET /panke/panke/sop/sop-audio-detail': call => {
    const { sop, customer } = requireSop(call, call.query.sopId)
    // Only the sample recordings have a transcript.
    const sample = call.world.recordings
      .ofEstate(customer.estateId)
      .find(({ fileId, talk }) => talk && fileId === sop.fileId)
    // A record without a file gets an empty address, and one whose file matches no recording with
    // a talk gets an empty transcript.
    return {
      fileUrl: sop.fileId ? `/file/storage/${sop.fileId}` : '',
      duration: sop.duration,
      transcriptList: sample
        ? call.world.recordings
            .lines(sample)
            .map(({ text, beginTime, endTime }) => ({ text, beginTime, endTime }))
        : [],
    }
  },

  'POST /panke/panke/sop/deeplyExplore': call => {
    const { tagName, tagValue = '' } = call.body
    const { customer } = requireSop(call, call.body.sopId)
    if (!tagValue) return `接待中没有谈到${tagName}，建议下次跟进时确认。`
    // Takes the first value that was heard, in the order of the tag and not of the talk. For 'x,y'
    // with only y heard, y's line is quoted.
    const said = tagValue.split(',').flatMap((value: string) => whereSaid(customer, value) ?? [])[0]
    return said
      ? `接待中提到“${said.line.text}”，据此判断${tagName}为${tagValue}。`
      : `${tagName}“${tagValue}”来自人工登记，接待录音中未提及，建议复访时核实。`
  },
  'POST /panke/panke/tag/knowledge/search': ({ body, world, session }) => {
    // Empty words have to go, because every string includes the empty string and each passage
    // would match.
    const words = [body.tagName, ...String(body.tagValue ?? '').split(',')].filter(Boolean)
    return world.library
      .ofEstate(session.estateId)
      .filter(file => file.state === 'NORMAL')
      .flatMap(({ name, content }) => content.split('\n').map(passage => ({ title: name, content: passage })))
      .filter(({ content }) => words.some(word => content.includes(word)))
      .slice(0, 2)
  },
  'POST /panke/panke/tag/internet/search': ({ body: { tagName, tagValue } }) =>
    tagValue
      ? sites.map((logoName, index) => ({
          title: `${tagName}选${tagValue}，${['近一年成交有什么变化', '买前要问清哪些事', '过来人怎么看'][index]}`,
          titleUrl: `https://example.com/articles/${index + 1}`,
          content: `${logoName}走访了多个在售项目，整理了${tagValue}客户最常比较的价格、通勤和配套。`,
          logoName,
        }))
      : [],
  'POST /customer/customer/deep/excavation': ({ body, world, user, session }) => {
    const code =
      world.customers.profileFields(session.estateId).find(({ fieldId }) => fieldId === body.fieldId)?.code ??
      ''
    const values: string[] = (body.valueStructs ?? []).map(({ value }: { value: string }) => value)
    // Profile values are joined with '、', so a customer with '学区、地铁' matches a search for 地铁. One
    // shared value is enough, and the customer being looked at is left out.
    const same = world.customers
      .seenBy(user.id, session.estateId)
      .filter(
        one =>
          one.aivoiceId !== body.customerId &&
          one.profile[code]?.split('、').some(value => values.includes(value)),
      )
    const { content, total } = paged(same, body)
    return { content: content.map(customer => customerRow(customer, user)), total }
  },
})
