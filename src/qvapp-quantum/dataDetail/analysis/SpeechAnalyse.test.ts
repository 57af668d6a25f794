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

it('asks for all figures as soon as the model is known, and shows them from the top down', async () => {
  const figures = ['type', 'team', 'dimension', 'analysis/user'].map(
    name => `/quantum/speech/sale/${name}/stat`,
  )
  let answerStages!: (stages: object) => void
  const backend = useBackend({
    'POST /quantum/model/pin/list': { data: [{ modelId: '7', modelName: '模型七' }] },
    [`POST ${figures[0]}`]: () => new Promise(resolve => (answerStages = resolve)),
    [`POST ${figures[1]}`]: { data: [{ teamId: '1', teamName: '一组', rate: 60 }] },
  })
  setCardDetailConfig({})
  onTestFinished(backend.end)
  const { root } = mount(SpeechAnalyse, { kind: 'sale' })
  const asked = () => backend.requests.filter(({ path }) => figures.includes(path))
  await expect
    .poll(() => asked().map(({ path, data }) => [path, data.modelId]))
    .toEqual(figures.map(path => [path, '7']))
  await new Promise(done => setTimeout(done))
  expect(root.textContent).not.toContain('一组')
  answerStages({ data: [{ visitType: 'all', rate: 50 }] })
  await expect.poll(() => root.textContent).toMatch(/50[^]*一组/)
})
