import { expect, it, onTestFinished } from 'vitest'
import { useBackend } from '@/qv-base/testing/backend'
import { mount } from '@/qv-base/testing/mount'
import { beginNextDay } from '@/qv-base/testing/nextDay'
import DataIndex from './DataIndex.vue'

it('keeps yesterday’s figures on show until those of the new day arrive', async () => {
  const card = { templateCardId: 1, type: 'risk_warning', name: '风控预警', hasUse: true, config: '{}' }
  const stat = '/quantum/risk/all/stat'
  let arrive = () => {}
  const backend = useBackend({
    'POST /quantum/card/template': { data: { cardGroupVOList: [{ groupId: '1', cardInfoList: [card] }] } },
    [`POST ${stat}`]: { data: { num: 731 } },
  })
  onTestFinished(backend.end)
  const { root } = mount(DataIndex, { templateId: '1' })
  await expect.poll(() => root.textContent).toContain('731')
  const asked = () =>
    backend.requests.filter(({ path }) => path.endsWith(stat)).map(({ data }) => data.endTime)
  const [evening] = asked()

  backend.answers[`POST ${stat}`] = async () => {
    await new Promise<void>(resolve => (arrive = resolve))
    return { data: { num: 582 } }
  }
  beginNextDay()
  await expect.poll(() => asked().at(-1) > evening).toBe(true)
  expect(root.textContent).toContain('731')
  arrive()
  await expect.poll(() => root.textContent).toContain('582')
})
