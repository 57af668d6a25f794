import { beforeEach, expect, it, onTestFinished } from 'vitest'
import { PhoneError } from '@/platform/phone'
import { storage } from '@/platform/storage'
import { serviceGet } from '@/qv-base/http/serviceRequest'
import { useBackend } from '@/qv-base/testing/backend'
import { clearStorage, setEstateInfoSync, setLoginInfoSync } from '@/qv-base/utils/store'
import { orLastAnswer } from './lastAnswer'

const offline = new PhoneError('offline', 'request:fail')
const signIn = (phone: string, estateId: string) => {
  setLoginInfoSync({ userinfo: { id: phone, phone, name: '' }, tenant: { id: '11', name: '' } })
  setEstateInfoSync({ id: estateId, tenantId: '11' })
}
const ask = async () => (await orLastAnswer('list', () => serviceGet({ url: '/list' }))).data

beforeEach(() => {
  storage.clear()
  signIn('138', '1')
})

it.each([
  ['stands in without a network', offline, () => {}, ['a']],
  ['yields to a refusal', { code: '403' }, () => {}, undefined],
  ['is not for another user', offline, () => signIn('139', '1'), undefined],
  ['is not for another project', offline, () => signIn('138', '2'), undefined],
  ['is gone after signing out', offline, () => (clearStorage(), signIn('138', '1')), undefined],
])('the last response %s', async (_, answer, change, expected) => {
  const backend = useBackend({ 'GET /ai-voice/list': { data: ['a'] } })
  onTestFinished(backend.end)
  expect(await ask()).toEqual(['a'])
  change()
  backend.answers['GET /ai-voice/list'] = answer
  expect(await ask()).toEqual(expected)
})
