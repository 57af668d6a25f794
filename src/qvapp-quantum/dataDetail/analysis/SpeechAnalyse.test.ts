import { expect, it, onTestFinished } from 'vitest'
import { useBackend } from '@/qv-base/testing/backend'
import { mount } from '@/qv-base/testing/mount'
import { setCardDetailConfig } from '../../utils/detail'
import SpeechAnalyse from './SpeechAnalyse.vue'

it('keeps the chosen stage when its teams are asked for again', async () => {
  const teams = '/quantum/speech/sale/team/stat'
  const visitTypes = ['all', 'second']
  const backend = useBackend({
    'POST /quantum/speech/sale/type/stat': { data: visitTypes.map(visitType => ({ visitType, rate: 60 })) },
    [`POST ${teams}`]: ({ data }) => (data.visitType === 'all' ? {} : { code: '500', msg: '统计繁忙' }),
  })
  setCardDetailConfig({})
  onTestFinished(backend.end)
  const { tap } = mount(SpeechAnalyse, { kind: 'sale' })
  const askedStages = () =>
    backend.requests.filter(({ path }) => path === teams).map(({ data }) => data.visitType)

  await tap('复访')
  await tap('重试')
  await expect.poll(askedStages).toEqual(['all', 'second', 'second'])
})
