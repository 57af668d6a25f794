import { expect, it } from 'vitest'
import { mount, typeInto } from '@/qv-base/testing/mount'
import { answerWith } from '@/qvapp-vrz/testing/answerWith'
import { saveAuthConfig } from '@/vorenza/qv-base/utils/storage'
import SaleRanking from './SaleRanking.vue'

it('searches for what was typed while the teams loaded', async () => {
  saveAuthConfig({ user: { currentEstateId: 'e1', currentRoleCode: 'XSJL' } as any })
  let answerTeams!: (teams: object) => void
  const sent = answerWith({
    '/get-team-people': () => new Promise(done => (answerTeams = done)),
    '/v2/sale/rank': [],
  })
  const { root } = mount(SaleRanking)

  const box = root.querySelector('input')!
  await typeInto(box, '林晓')
  root.querySelector('form')!.dispatchEvent(new Event('submit'))
  answerTeams({ team: [{ saleTeamId: 3, name: '一组', userSet: [{ saleId: 5 }] }] })
  await expect.poll(() => sent('/v2/sale/rank')).toMatchObject([{ keyword: '林晓', saleIdList: [5] }])
  expect(box.value).toBe('林晓')
})
