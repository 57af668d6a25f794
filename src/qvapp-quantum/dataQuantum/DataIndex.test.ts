/*
 * Mounts the board with a single card, starts a new day and holds back the answer to the new
 * request. The old figure 731 has to stay on the page until 582 arrives.
 */
import { expect, it, onTestFinished } from 'vitest'
import { hidePage, showPage } from '@/platform/pages/stack'
import { useBackend } from '@/qv-base/testing/backend'
import { mount } from '@/qv-base/testing/mount'
import { beginNextDay } from '@/qv-base/testing/nextDay'
import { saveQuantumTempCondition } from '@/services/quantumStorage'
import { DEFAULT_TIME_FIELD, timeCondition } from '../utils/condition'
import DataIndex from './DataIndex.vue'

const lastWeek = { ...timeCondition(DEFAULT_TIME_FIELD, []), dynamicsTime: { timeType: 'LAST', variable: 7 } }

it.each([
  ['on an open page', [], false],
  ['after a night in the background', [], true],
  ['with a relative time', [lastWeek], false],
])('keeps yesterday’s figures until those of the new day arrive, %s', async (_, conditions, isAway) => {
  // Stored before the mount, so that the board starts with these conditions.
  saveQuantumTempCondition({ tempCondition: { conditions } })
  const card = { templateCardId: 1, type: 'risk_warning', name: '风控预警', hasUse: true, config: '{}' }
  const stat = '/quantum/risk/all/stat'
  // Each held request puts its own resolver here, so a call releases the latest one.
  let arrive = () => {}
  const backend = useBackend({
    'POST /quantum/card/template': { data: { cardGroupVOList: [{ groupId: '1', cardInfoList: [card] }] } },
    [`POST ${stat}`]: { data: { num: 731 } },
  })
  onTestFinished(backend.end)
  const { root, page } = mount(DataIndex, { templateId: '1' })
  await expect.poll(() => root.textContent).toContain('731')
  const asked = () =>
    backend.requests.filter(({ path }) => path.endsWith(stat)).map(({ data }) => data.endTime)
  const [evening] = asked()

  // Swapped before the day changes; otherwise the new request would get 731 at once, and the wait
  // could not be observed.
  backend.answers[`POST ${stat}`] = async () => {
    await new Promise<void>(resolve => (arrive = resolve))
    return { data: { num: 582 } }
  }
  if (isAway) hidePage(page)
  beginNextDay()
  showPage(page)
  // A later end time proves that the new day was requested while its answer is still pending.
  await expect.poll(() => asked().at(-1) > evening).toBe(true)
  expect(root.textContent).toContain('731')
  arrive()
  await expect.poll(() => root.textContent).toContain('582')
})
