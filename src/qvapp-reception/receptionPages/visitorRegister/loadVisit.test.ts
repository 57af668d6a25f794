/*
 * Runs loadVisit against canned answers, keyed by a part of the request's path, and checks the
 * state and form groups it resolves to. The sources compete for the same fields: the phone's
 * earlier visit, an agent's report, a stored draft and the server's proposal of a consultant.
 * Later tests follow the customer's tags from loading, through addStoredTags, to the record that
 * buildVisitRecord makes for saving. Some answers fail on purpose: code 400 acts as the server's
 * refusal, -98 as a lost connection.
 */
import { afterEach, expect, it, vi } from 'vitest'
import type { VisitDetail } from '@/qvapp-vrz/util/api/visitRecords'
import { answerWith, failsWith } from '@/qvapp-vrz/testing/answerWith'
import { addStoredTags, loadVisit } from './loadVisit'
import { buildVisitRecord } from './visitRecord'

// Vitest hoists this above the imports, so loadVisit gets the mocked dialogs and its showToast
// calls do nothing.
vi.mock('@/platform/dialogs')
afterEach(() => vi.restoreAllMocks())

const query = { pageType: 'create', registerMode: 'sddj', phone: '13900000001' }
/**
 * The consultant's id tells which source has won: 1 is the earlier visit, 2 the report and 3 the
 * proposal.
 */
const earlier = { remarkName: '老名', saleId: '1', channelId: '10', channelName: '自访' }
const report = { repName: '报备名', saleId: '2', channelId: '20', channelName: '中介', agentName: '经纪人' }
const known = { '/v1/phone': earlier, '/agent-rep-record': report }
const proposal = { '/default-sale': { saleId: '3' } }

// Each row gives the additions to the query, the answers, and the expected name, source and
// consultant id. With repId 7, for example, the report sets the source to 中介, but the stored 老名 is
// put back afterwards and consultant 1 stays. If /user/1 is refused, that consultant is dropped
// before the report is applied, so 2 moves in. If /user/3 is refused, the proposal has already
// replaced 1, so nobody is left.
it.each<[string, object, Record<string, unknown>, unknown[]]>([
  ['the earlier visit alone', {}, known, ['老名', '自访', '1']],
  ['the report for the source, not for name and consultant', { repId: '7' }, known, ['老名', '中介', '1']],
  [
    'the report’s consultant in place of "0"',
    { repId: '7' },
    { ...known, '/v1/phone': { saleId: '0' } },
    ['报备名', '中介', '2'],
  ],
  [
    'the report’s consultant in place of one who left',
    { repId: '7' },
    { ...known, '/user/1': failsWith('400') },
    ['老名', '中介', '2'],
  ],
  ['the proposal over both', { repId: '7' }, { ...known, ...proposal }, ['老名', '中介', '3']],
  ['no report for a natural visit', { repId: '7', isNatural: '1' }, known, ['老名', '自访', '1']],
  [
    'both names of a repeat visit',
    { reVisit: '1' },
    { ...known, '/detail-by-phone': { ...earlier, visitId: '5', remarkName: '旧称' } },
    ['老名（旧称）', '自访', '1'],
  ],
  [
    'the earlier visit when the server refuses the report',
    { repId: '7' },
    { ...known, '/agent-rep-record': failsWith('400') },
    ['老名', '自访', '1'],
  ],
  [
    'the earlier consultant when the server proposes nobody',
    {},
    { ...known, '/default-sale': { saleId: null, trueUnableReason: '' } },
    ['老名', '自访', '1'],
  ],
  [
    'nobody once the server does not know the proposal',
    {},
    { ...known, ...proposal, '/user/3': failsWith('400') },
    ['老名', '自访', ''],
  ],
  [
    'the consultant despite a lost connection',
    {},
    { ...known, '/user/1': failsWith('-98') },
    ['老名', '自访', '1'],
  ],
])('takes %s', async (_, more, answers, expected) => {
  answerWith(answers)
  const { state } = (await loadVisit({ ...query, ...more }))!
  expect([state.form.name, state.source.value, state.saleInfo.id]).toEqual(expected)
})

// 客户0001 is the placeholder for a number that ends in 0001. It gives way to a real name from
// either source and is never joined to one in brackets.
it.each([
  ['陈佳怡', '客户0001', '陈佳怡'],
  ['客户0001', '陈佳怡', '陈佳怡'],
  ['客户0001', '客户0001', '客户0001'],
])('names a repeat visitor known as %s and as %s %s', async (ownName, visitName, name) => {
  answerWith({
    '/v1/phone': { remarkName: ownName },
    '/detail-by-phone': { visitId: '5', remarkName: visitName },
  })
  const { state } = (await loadVisit({ ...query, reVisit: '1' }))!
  expect(state.form.name).toBe(name)
})

it.each([
  ['natural', '1', undefined],
  ['recommended', undefined, '8'],
])('registers a repeat visitor as %s', async (_, isNatural, repId) => {
  // Both rows get a visit with report 8; only isNatural keeps that id out of the options.
  answerWith({ ...known, '/detail-by-phone': { visitId: '5', repId: '8' } })
  const { state } = (await loadVisit({ ...query, reVisit: '1', isNatural }))!
  expect(state.options.repId).toBe(repId)
})

it('reads a masked number through its report only', async () => {
  const sent = answerWith({ '/hidden-number': { crmCusVisitPhoneVo: { oppId: '9' } } })
  const { state } = (await loadVisit({ ...query, phone: '139****0001', repId: '7' }))!
  // The lookup gets the report's id without the masked number, since the number's digits are
  // incomplete.
  expect([state.userOppId, sent('/hidden-number'), sent('/v1/phone')]).toEqual(['9', [{ repId: '7' }], []])
})

// A draft's name is put back after the report has been applied, unless it equals the placeholder
// for the phone.
it.each([
  ['typed name', '手填名', '手填名'],
  ['placeholder name', '客户0001', '报备名'],
])('weighs a draft’s %s against its report', async (_, remarkName, expected) => {
  answerWith({ ...known, '/v1/detail': { visitId: '5', remarkName } })
  const { state } = (await loadVisit({ pageType: 'edit', phone: query.phone, visitId: '5', repId: '7' }))!
  expect(state.form.name).toBe(expected)
})

it('asks whether the desk has to judge the report of a draft with a masked number', async () => {
  // Report 6 comes first and has judgment 0, so the expected '1' proves that the report is matched
  // by id, not by position. The number turns into a string, as in a query.
  const reports = ['6', '7'].map(repId => ({ reportInfo: { repId }, ruleJudgment: Number(repId === '7') }))
  answerWith({
    '/v1/detail': { visitId: '5' },
    '/agent-rep-record': report,
    '/get-rep-info-to-agent': { data: reports },
  })
  const draft = { pageType: 'edit', phone: '139****0001', visitId: '5', repId: '7' }
  const { state } = (await loadVisit(draft))!
  expect([state.repInfo, state.options.ruleJudgment]).toEqual([report, '1'])
})

// The proposal is skipped only if the draft has both the duty mark and a consultant.
it.each([
  ['keeps a draft’s duty consultant', 1, ['7', true]],
  ['takes the proposal for any other draft', 0, ['3', false]],
])('%s', async (_, ifDuty, expected) => {
  answerWith({ ...proposal, '/v1/detail': { visitId: '5', saleId: '7', ifDuty } })
  const { state } = (await loadVisit({ pageType: 'edit', phone: query.phone, visitId: '5' }))!
  expect([state.saleInfo.id, state.isShowYiwu]).toEqual(expected)
})

it('requests a first visit’s form and consultant without waiting for the phone lookup', async () => {
  // Replaced by the promise's own resolve once the phone lookup is requested, so the test decides
  // when that lookup ends.
  let respond = (_: unknown) => {}
  const sent = answerWith({ ...proposal, '/v1/phone': () => new Promise(resolve => (respond = resolve)) })
  const loading = loadVisit(query)
  // Both requests must be out while the lookup is still pending; waiting for it first would time
  // out here.
  await vi.waitFor(() => expect([sent('/get-c-fields').length, sent('/user/3').length]).toEqual([1, 1]))
  respond(earlier)
  // The earlier visit names consultant 1 and arrives last, yet 3 wins: the order of applying is
  // fixed, whatever the order of arrival.
  expect((await loading)!.state.saleInfo.id).toBe('3')
})

it('opens a stranger’s form without looking for an earlier visit', async () => {
  // A lost connection is thrown on, not swallowed, so loadVisit would reject if it made this
  // request.
  const sent = answerWith({ '/detail-by-phone': failsWith('-98') })
  expect(await loadVisit(query)).toBeTruthy()
  expect(sent('/detail-by-phone')).toEqual([])
})

it('asks for a repeat visit’s form with the ids of the earlier visit', async () => {
  const sent = answerWith({ ...known, '/detail-by-phone': { visitId: '5', repId: '8', cusId: '6' } })
  await loadVisit({ ...query, reVisit: '1' })
  // Report 8 and customer 6 are known only from the earlier visit, so these requests have to wait
  // for it. One entry in each list also means one request each.
  expect([sent('/get-c-fields'), sent('/default-sale'), sent('/tag-info')]).toMatchObject([
    [{ repId: '8' }],
    [{ repId: '8' }],
    [{ cusId: '6' }],
  ])
})

/**
 * Each tag's id equals its name, so the expected lists below can be read directly.
 */
const [stored, reported] = ['复访', '学区'].map(tagName => ({
  tagName,
  childrenTags: [{ tagId: tagName, tagName }],
}))
/**
 * Holds the stored tag as well, so that merging has a duplicate to drop: stored 复访 comes first,
 * then only 学区 is added.
 */
const agentReport = { ...report, repField: { parentTags: [reported, stored] } }
const tagged = { '/v1/phone': { oppId: '9' }, '/detail-by-phone': { cusId: '6' }, '/tag-info': [stored] }
const tagFields = { cusOppFields: [{ colName: 'tag', fieldClassify: 21 }] }

// Undefined means that the record leaves the tags out. That is needed when a customer is known but
// their stored tags are not, because sending the report's tags alone would replace them. A
// stranger has none to lose, so the report's tags are sent in their own order.
it.each<[string, object, object, string[] | undefined]>([
  ['of a customer', {}, tagged, ['复访']],
  [
    'of a customer who comes by an agent’s code',
    { registerMode: 'qddk', repId: '7' },
    { ...tagged, '/agent-rep-record': agentReport },
    ['复访', '学区'],
  ],
  [
    'of a customer whose tags are unknown',
    { registerMode: 'qddk', repId: '7' },
    { ...tagged, '/agent-rep-record': agentReport, '/tag-info': failsWith('400') },
    undefined,
  ],
  [
    'of a customer picked for a masked number',
    { registerMode: 'qddk', repId: '7', sameHiddenPhoneMatch: 'true', oppId: '8', phone: '139****0001' },
    { ...tagged, '/agent-rep-record': agentReport },
    undefined,
  ],
  [
    'of a stranger with a report',
    { registerMode: 'qddk', repId: '7' },
    { '/agent-rep-record': agentReport },
    ['学区', '复访'],
  ],
])('sends back the tags %s, with or without a field for them', async (_, more, answers, expected) => {
  // The second round has no tag field on the form, and the record must still carry the same tags.
  for (const fields of [tagFields, {}]) {
    answerWith({ ...answers, '/get-c-fields': fields })
    const { state, groups } = (await loadVisit({ ...query, ...more }))!
    expect(buildVisitRecord(state, groups, {}).tags?.map((tag: { tagId: string }) => tag.tagId)).toEqual(
      expected,
    )
  }
})

const picked = { phone: '139****0001', repId: '7', oppId: '8' }
const pickedDraft = { ...picked, pageType: 'edit', visitId: '5' }
/**
 * Without a cusId the draft belongs to a stranger.
 */
const draft = (cusId?: string) => ({ '/v1/detail': { visitId: '5', cusId, tagList: [reported] } })

// Whose draft it was decides what survives. A stranger's 学区 joins the stored 复访, while another
// customer's 学区 is dropped. If the draft is already the picked customer's own, its list stands as
// it is, so 复访, removed there, doesn't come back.
it.each<[string, object, object, string[] | undefined]>([
  [
    'for a masked number',
    { ...picked, registerMode: 'qddk', sameHiddenPhoneMatch: 'true' },
    {},
    ['复访', '近地铁'],
  ],
  ['by a number that has no visit yet', { phone: '13900080001', oppId: '8' }, {}, ['复访', '近地铁']],
  ['for a stranger’s draft', pickedDraft, draft(), ['复访', '学区', '近地铁']],
  ['for somebody else’s draft', pickedDraft, draft('3'), ['复访', '近地铁']],
  ['before, who has lost a tag in the draft', pickedDraft, draft('6'), ['学区', '近地铁']],
  [
    'before, whom their number doesn’t lead to',
    pickedDraft,
    { '/v1/detail': { oppId: '8', cusId: '6', tagList: [reported] }, '/detail-by-phone': null },
    ['学区', '近地铁'],
  ],
  [
    'by their own report',
    pickedDraft,
    { '/hidden-number': { crmCusVisitPhoneVo: { oppId: '8' } }, '/detail-by-phone': { cusId: '6' } },
    ['复访', '近地铁'],
  ],
  ['whom the server can’t find', picked, { '/hidden-phones': null }, undefined],
])('adds a tag to those of a customer picked %s', async (_, more, answers, expected) => {
  // By default the masked number's report leads to 9, not to the picked 8. Only the hidden phones
  // lead from 8 to 13900080001, then to customer 6, the one with a stored tag. So 复访 in a result
  // proves that the picked customer's tags were read. Answers of a row come last and override
  // these.
  answerWith({
    '/get-c-fields': tagFields,
    '/hidden-number': { crmCusVisitPhoneVo: { oppId: '9' } },
    '/hidden-phones': [
      { oppId: '5', repPhones: ['13900050001'] },
      { oppId: '8', repPhones: ['13900080001'] },
    ],
    '/detail-by-phone': ({ phone }: VisitDetail) => ({ cusId: phone === '13900080001' ? '6' : '3' }),
    '/tag-info': ({ cusId }: VisitDetail) => (cusId === '6' ? [stored] : []),
    '/v1/detail': { visitId: '5', tagList: [] },
    ...answers,
  })
  const { state, groups } = (await loadVisit({ ...query, ...more }))!
  const field = groups.find(({ id }) => id === 21)!.data![0]
  field.fieldValue = [...field.fieldValue, { childrenTags: [{ tagId: '近地铁' }] }]
  // Returns at once if loadVisit could read the stored tags; otherwise it tries again before the
  // record is built.
  await addStoredTags(state, groups)
  const { tags } = buildVisitRecord(state, groups, {})
  expect(tags?.map((tag: { tagId: string }) => tag.tagId)).toEqual(expected)
})

it('puts nothing of somebody else on the form of the customer picked for their draft', async () => {
  const sent = answerWith({
    '/v1/detail': { visitId: '5', cusId: '3', remarkName: '旧客', visitCount: 5 },
    '/hidden-number': { crmCusVisitPhoneVo: { oppId: '8', remarkName: '新客', visitCount: 1 } },
    '/detail-by-phone': { cusId: '6' },
  })
  const { state } = (await loadVisit({ ...query, ...pickedDraft }))!
  expect([state.form.name, state.form.visitCount, state.form.cusId]).toEqual(['新客', 1, '6'])
  // Draft 5 was customer 3's, so its id is held back from the form request, which would otherwise
  // bring that customer's values along.
  expect(sent('/get-c-fields')).toMatchObject([{ oppId: '8', visitId: '' }])
})

it('reads the stored tags at the save where they could not be read before', async () => {
  // Refuses the first request, made by loadVisit, and answers the second, made by addStoredTags.
  const tagInfo = vi.fn().mockImplementationOnce(failsWith('400')).mockReturnValue([stored])
  answerWith({ ...tagged, '/get-c-fields': tagFields, '/tag-info': tagInfo })
  const { state, groups } = (await loadVisit(query))!
  const field = groups.find(({ id }) => id === 21)!.data![0]
  field.fieldValue = [reported]
  await addStoredTags(state, groups)
  // One tag entered by hand plus the stored one; a length of 1 would mean that the save loses a
  // tag.
  expect(buildVisitRecord(state, groups, {}).tags).toHaveLength(2)
})

it('sends an empty list of tags once the user has emptied it', async () => {
  answerWith({ ...tagged, '/get-c-fields': tagFields })
  const { state, groups } = (await loadVisit(query))!
  groups.find(({ id }) => id === 21)!.data![0].fieldValue = []
  // An empty list differs from undefined: the stored tags were read here, so their removal is
  // deliberate and has to reach the server.
  expect(buildVisitRecord(state, groups, {}).tags).toEqual([])
})
