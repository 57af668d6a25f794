/*
 * Pins the pure rules of a shared link: refusal text, jump into the app, request for a risk's
 * recordings and text of the copied fields. No backend or component takes part; each case passes
 * plain objects and compares the result.
 */
import { expect, it } from 'vitest'
import type { CopyField } from '@/api/customerApi'
import { copyTextOf } from '../components/copyText'
import { handOverText, refusalOf, riskClips } from './linkRules'

it.each([
  [{ status: 'invalid' }, '链接无效'],
  [{ status: 'expired', invalidReason: '' }, '链接已过期'],
  [{ status: 'expired', invalidReason: '分享已结束' }, '分享已结束'],
  [{ status: 'pending', invalidReason: '审核中' }, ''],
  [{}, ''],
])('refuses %j with "%s"', (link, text) => expect(refusalOf(link)).toBe(text))

it('hands over to the app with the keys in order, and without an id that the link lacks', () => {
  const link = { tenantId: '11', estateId: '1101', collaborateId: '37' }
  // Compared as text, so the order of properties in handOver counts; JSON.stringify leaves out id
  // because it is undefined.
  expect(handOverText(link, { token: 't' })).toBe(
    '{"sourceCustomerType":"shareCustomerLaunch","tenantId":"11","estateId":"1101","path":"/qvapp-customer/detail/redirect","p":{"collaborateId":"37","linkToken":"t","sourceType":"LINK"}}',
  )
  expect(JSON.parse(handOverText(link, { token: 't', id: '101' })).p.id).toBe('101')
})

it('requests passages for a triggered risk only, each recording once', () => {
  const risk = {
    speechId: '7',
    speechName: '承诺学区',
    dimensionName: '违规',
    matches: [{ audioId: 'a' }, { audioId: 'a' }],
  }
  expect(riskClips(risk)).toBeUndefined()
  expect(riskClips({ ...risk, hasSelected: true })).toMatchObject({
    targetName: '承诺学区:违规',
    audioIds: ['a'],
  })
})

it('copies the fields whose switch converts to 1', () => {
  // Number() gives 1 for 1, '1' and true, but 0, NaN and 2 for the rest, so f0 to f2 remain; a
  // null value still yields a line, empty after its colon.
  const fields = [1, '1', true, 0, undefined, 2].map((hasShow, at) => ({
    fieldName: `f${at}`,
    fieldValue: at ? null : '有',
    hasShow,
  }))
  expect(copyTextOf(fields as unknown as CopyField[])).toBe('f0：有\nf1：\nf2：\n')
})
