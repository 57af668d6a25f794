/** One clue: its detail, form, tags and origin, and turning it into a customer. */
import { managesCustomers } from '#backend/records/sales/access'
import {
  applyCustomerForm,
  choiceField,
  formField,
  genders,
  intentFields,
} from '#backend/records/sales/customerForm'
import { matchesKeyword } from '#backend/records/sales/customerQuery'
import { ownCustomers, publicCustomers } from '#backend/records/sales/customerScopes'
import { type Call, applyEdit, defineService, modulePaged, refuse } from '#backend/server/service'
import { people } from '#backend/world/people'
import { intentLevels, knowWays, pathOf, pathText, tagGroups } from '#backend/world/sales/catalogue'
import { contents } from '#backend/world/sales/contents'
import { type EstateClue, estateClues } from '#backend/world/sales/estateClues'
import { opportunities } from '#backend/world/sales/opportunities'
import { stamp } from '#backend/world/time'

/**
 * Serves the clue pages: reading and editing one clue, its history and origin, the consultant's
 * own clue list, and conversion into a customer. Handlers that address one clue go through
 * `requireClue`, which looks only in the session's estate and admits the clue's consultant or a
 * manager. Edits change the found clue in place. `fieldGroupsOf` has two uses: it is the form
 * shown to the user, and on conversion its editable fields are what gets copied to the new
 * customer. The list and the search totals share `ownClues`, so they agree on what a keyword
 * matches.
 */
const otherFollowType = 25

/** The project's services call the clue `estateClueId`, the clue service calls it `clueId`. */
function requireClue(call: Call, name: 'estateClueId' | 'clueId'): EstateClue {
  // The id is read from the body if there is one, otherwise from the query, so one check serves
  // both POST and GET handlers.
  const clue =
    estateClues.find(call.session.estateId, (call.body ?? call.query)[name]) ??
    refuse('C1300001', '线索不存在')
  // A clue of someone else is refused with a different code than a missing one, and managers pass
  // whoever the consultant is.
  return clue.consultantId === call.user.id || managesCustomers(call)
    ? clue
    : refuse('403', '当前线索不属于你')
}

/**
 * An absent keyword becomes '', which every string includes, so the whole list stays. The filter
 * also creates a new array, which lets the page query sort in place.
 */
const ownClues = ({ session, user, body }: Call) =>
  estateClues
    .open(session.estateId)
    .filter(
      clue => clue.consultantId === user.id && `${clue.nickName} ${clue.phone}`.includes(body?.keyword ?? ''),
    )

/** Gender and intent level are saved by their keys. */
const textOf = (options: { fieldKey: number; fieldValue: string }[], key: unknown) =>
  options.find(option => String(option.fieldKey) === key)?.fieldValue

/**
 * Values leave here as display text, not as stored keys: gender and intent level go through
 * `textOf`, and a stored 'a,b' becomes 'a、b'. The `knowWay` field is marked as not editable, which
 * also keeps it out of the conversion to a customer.
 */
const fieldGroupsOf = ({
  estateId,
  nickName,
  phone,
  knowWayId,
  fields,
  remark,
  followContent,
}: EstateClue) => [
  {
    label: 11,
    fields: [
      formField('name', '客户姓名', 'single', nickName, { required: 1 }),
      formField('phone', '手机号', 'phone', phone),
      formField('gender', '性别', 'gender', textOf(genders, fields.gender), { fieldValues: genders }),
      formField('knowWay', '认知途径', 'knowWay', pathText(knowWays, knowWayId), { enableEdit: false }),
    ],
  },
  {
    label: 21,
    fields: [
      formField('intentLevel', '意向等级', 'radio', textOf(intentLevels, fields.intentLevel), {
        fieldValues: intentLevels,
      }),
      ...intentFields(estateId).map(field =>
        choiceField(field, String(fields[field.code] ?? '').replaceAll(',', '、')),
      ),
    ],
  },
  { label: 30, fields: [formField('remark', '备注', 'multi', remark)] },
  { label: 40, fields: [formField('followContent', '跟进内容', 'multi', followContent)] },
]

function circulationOf(clue: EstateClue) {
  // The clue needs at least one view, since `first.content` is read without a check. That first
  // view becomes the origin row, dated by the clue's `addTime`; the later ones keep their own
  // times.
  const [first, ...later] = contents.viewsOf(clue)
  const rows = [
    {
      createTime: clue.addTime,
      logType: 10,
      logContent: `通过${pathText(knowWays, clue.knowWayId)}查看《${first.content.title}》`,
    },
    ...later.map(view => ({
      createTime: view.time,
      logType: view.forwards ? 12 : 13,
      logContent: `查看《${view.content.title}》`,
    })),
    {
      createTime: clue.assignTime,
      logType: 20,
      logContent: `分派给置业顾问${people.find(clue.consultantId)?.name}`,
    },
  ]
  // Rows without a time go first, so an unassigned clue shows no assignment row and
  // `localeCompare` is not called on undefined. The text comparison puts the newest first as long
  // as the stamps sort as strings.
  return rows.filter(row => row.createTime).sort((a, b) => b.createTime.localeCompare(a.createTime))
}

export default defineService({
  'GET /vazaviv-crm/estate-clue/v1/detail': call => {
    const { nickName, phone, assignTime, latestVisitTime, remark, followContent } = requireClue(
      call,
      'estateClueId',
    )
    return {
      avatar: '',
      nickName,
      phone,
      latestAssignTime: assignTime,
      latestVisitTime,
      remark,
      followContent,
    }
  },
  'GET /vazaviv-crm/estate-clue/v1/clue-form': call => ({
    fieldGroups: fieldGroupsOf(requireClue(call, 'estateClueId')),
  }),
  'POST /vazaviv-crm/estate-clue/v1/clue-form-save': call => {
    const clue = requireClue(call, 'estateClueId')
    // An empty name keeps the old one, whereas the two texts are passed on as sent. Both texts and
    // the name belong to the clue itself; form fields such as gender and intent belong to
    // `clue.fields`.
    for (const { colName, fieldValue } of call.body.dynamicFields ?? [])
      if (colName === 'name') clue.nickName = fieldValue || clue.nickName
      else if (colName === 'remark' || colName === 'followContent') applyEdit(clue, { [colName]: fieldValue })
      else applyEdit(clue.fields, { [colName]: fieldValue })
  },
  'POST /vazaviv-clue/clue-link/v1/edit': call => {
    const clue = requireClue(call, 'clueId')
    // Only these two properties are picked from the body, so other properties sent along cannot
    // reach the clue.
    const { remark, followContent } = call.body
    applyEdit(clue, { remark, followContent })
  },
  'POST /vazaviv-crm/estate-clue/v1/estate-clue-transform-cus': call => {
    const clue = requireClue(call, 'estateClueId')
    // Both refusals must precede `convert`, or a refused request would already have made a
    // customer.
    if (!clue.phone) refuse('400', '线索没有手机号，无法转为客户')
    // `clue.customer` catches a clue that was converted before, `byPhone` a customer who came into
    // the project another way.
    if (clue.customer || opportunities.byPhone(clue.estateId, clue.phone)) refuse('400', '该客户已存在')
    const one = opportunities.of(estateClues.convert(clue))
    // Collects the editable fields into one flat list, wrapped below as a single group because
    // `applyCustomerForm` takes groups. The form's texts are handed over, not the stored keys.
    const data = fieldGroupsOf(clue).flatMap(group => group.fields.filter(field => field.enableEdit))
    applyCustomerForm(one, [{ data }])
    // The clue's note becomes the customer's follow-up, credited to the user who converts, who may
    // be a manager and not the clue's consultant.
    if (clue.followContent)
      opportunities.addFollowUp(one, {
        userId: call.user.id,
        followType: otherFollowType,
        time: stamp(),
        content: clue.followContent,
        images: [],
      })
  },
  'POST /vazaviv-crm/estate-clue/v1/call-report': call => void requireClue(call, 'estateClueId'),
  'POST /vazaviv-statistics/cdp/v1/up-call-phone': () => undefined,
  'POST /vazaviv-clue/clue/detail/v1/circulation/path': call =>
    modulePaged(circulationOf(requireClue(call, 'clueId')), call.body),
  'GET /vazaviv-clue/clue/detail/v1/source/trajectory': call => {
    const clue = requireClue(call, 'clueId')
    // Only the first view tells the origin; later views do not change the type.
    const [{ forwards, content }] = contents.viewsOf(clue)
    const saleName = people.find(clue.consultantId)?.name
    // The order of the tests matters: a forwarded first view gives 3 even when a consultant is
    // assigned. Otherwise a known consultant gives 1, and none gives 5.
    return {
      clueType: forwards ? 3 : saleName ? 1 : 5,
      clueTypeTime: clue.addTime,
      saleName,
      cognitiveWays: pathOf(knowWays, clue.knowWayId).map(node => node.name),
      pageName: content.title,
    }
  },
  'GET /vazaviv-clue/clue/tag/v1/tags': call => {
    const { tagIds } = requireClue(call, 'clueId')
    // The result follows the catalogue's order, not that of `tagIds`, and ids missing from the
    // catalogue drop out.
    return tagGroups.flatMap(group => group.childrenTags).filter(tag => tagIds.includes(tag.tagId))
  },
  'POST /vazaviv-clue/clue-link/v1/batch-tag': call =>
    void (requireClue(call, 'clueId').tagIds = call.body.batchTagIds ?? []),
  'POST /vazaviv-clue/clue-link/v2/page-query': call => {
    // Sorted before paging, so that page one holds the latest visitors of the whole list.
    const page = modulePaged(
      ownClues(call).sort((a, b) => b.latestVisitTime.localeCompare(a.latestVisitTime)),
      call.body,
    )
    const row = (clue: EstateClue) => {
      const views = contents.viewsOf(clue)
      // The last view is taken as the latest, and the assertion relies on the clue having at least
      // one.
      const { content, time } = views.at(-1)!
      const { id, nickName, phone } = clue
      return {
        clueId: id,
        unionId: `u${id}`,
        avatar: '',
        nickName,
        phone,
        content: `查看了《${content.title}》`,
        time,
        count: views.length,
      }
    }
    // Rows are built after paging, so views are looked up only for the clues on this page.
    return { ...page, data: page.data.map(row) }
  },
  'POST /crm/getSearchCustomerTotal': call => ({
    cluesTotalRecords: ownClues(call).length,
    userTotalRecords: ownCustomers(call).filter(one => matchesKeyword(one, call.body.keyword)).length,
    princessTotalRecords: publicCustomers(call).filter(one => matchesKeyword(one, call.body.keyword)).length,
  }),
})
