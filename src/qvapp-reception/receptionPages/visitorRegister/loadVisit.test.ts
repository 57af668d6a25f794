import { afterEach, expect, it, vi } from 'vitest'
import { answerWith, failsWith } from '@/qvapp-vrz/testing/answerWith'
import { loadVisit } from './loadVisit'

vi.mock('@/platform/dialogs')
afterEach(() => vi.restoreAllMocks())

const query = { pageType: 'create', registerMode: 'sddj', phone: '13900000001' }
const earlier = { remarkName: '老名', saleId: '1', channelId: '10', channelName: '自访' }
const report = { repName: '报备名', saleId: '2', channelId: '20', channelName: '中介', agentName: '经纪人' }
const known = { '/v1/phone': earlier, '/agent-rep-record': report }
const proposal = { '/default-sale': { saleId: '3' } }

it.each<[string, object, Record<string, unknown>, unknown[]]>([
  ['the earlier visit alone', {}, known, ['老名', '自访', '1']],
  ['the report for name and source, not the consultant', { repId: '7' }, known, ['报备名', '中介', '1']],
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
    ['报备名', '中介', '2'],
  ],
  ['the proposal over both', { repId: '7' }, { ...known, ...proposal }, ['报备名', '中介', '3']],
  ['no report for a natural visit', { repId: '7', isNatural: '1' }, known, ['老名', '自访', '1']],
  [
    'both names of a repeat visit',
    { reVisit: '1' },
    { ...known, '/detail-by-phone': { ...earlier, visitId: '5', remarkName: '旧称' } },
    ['老名（旧称）', '自访', '1'],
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

it('reads a masked number through its report only', async () => {
  const sent = answerWith({ '/hidden-number': { crmCusVisitPhoneVo: { oppId: '9' } } })
  const { state } = (await loadVisit({ ...query, phone: '139****0001', repId: '7' }))!
  expect([state.userOppId, sent('/hidden-number'), sent('/v1/phone')]).toEqual(['9', [{ repId: '7' }], []])
})
