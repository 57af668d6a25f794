import { expect, it, onTestFinished } from 'vitest'
import { useBackend } from '@/qv-base/testing/backend'
import { mountSetup } from '@/qv-base/testing/mount'
import { beginNextDay } from '@/qv-base/testing/nextDay'
import { dateText } from '@/qvapp-quantum/utils/period'
import { setOrgSelection, type OrgSelection } from '@/services/vureDirStorage'
import { usePagedDetail } from './useCardDetail'

const org = (name: string): OrgSelection => ({
  selectedOrgs: {},
  topOrg: [],
  endOrg: [{ id: name, name }],
  topOrgName: name,
  endOrgName: name,
})

it("shows no totals of another project while its own are awaited or can't be had", async () => {
  setOrgSelection(org('江湾'))
  const answers: { resolve(data: object): void; reject(): void }[] = []
  const { result } = mountSetup(() =>
    usePagedDetail({
      orgEvent: 'submitRealTimeOrg',
      totals: () => new Promise((resolve, reject) => answers.push({ resolve, reject })),
      page: async () => ({ error: null, data: [], result: {} }),
    }),
  )
  const { detail, totals, getList } = result
  await expect.poll(() => answers).toHaveLength(1)
  answers[0].resolve({ receptionNum: 5 })
  await expect.poll(() => totals.data).toEqual({ receptionNum: 5 })

  void getList()
  expect(totals.data).toEqual({ receptionNum: 5 })
  detail.changeOrgConfirm(org('云杉'))
  expect(totals.data).toBeUndefined()
  await expect.poll(() => answers).toHaveLength(3)
  answers[2].reject()
  await expect.poll(() => totals.status).toBe('failed')
  expect(totals.data).toBeUndefined()
})

it('keeps totals and rows the next morning until the new ones arrive', async () => {
  setOrgSelection(org('江湾'))
  const pages: ((data: object[]) => void)[] = []
  const { result } = mountSetup(() =>
    usePagedDetail<{ id: number }>({
      orgEvent: 'submitRealTimeOrg',
      totals: async ({ startTime }) => ({ error: null, data: { startTime }, result: {} }),
      page: () => new Promise<any>(done => pages.push(data => done({ error: null, data, result: {} }))),
    }),
  )
  await expect.poll(() => pages).toHaveLength(1)
  pages[0]([{ id: 1 }])
  await expect.poll(() => result.record.list).toEqual([{ id: 1 }])

  beginNextDay()
  const day = dateText()
  const type = { id: '0', label: '日' }
  result.detail.period.timeChange({
    ...{ fieldCode: '', allTypeFieldCode: [], type, date: [day, day] },
    isNewDay: true,
  })
  await expect.poll(() => pages).toHaveLength(2)
  expect(result.totals.data).toEqual({ startTime: `${day} 00:00:00` })
  expect(result.record.list).toEqual([{ id: 1 }])
})

it('asks for totals and rows together, and once for the projects that both need', async () => {
  setOrgSelection({ ...org(''), endOrg: [] })
  const backend = useBackend({
    'GET /saas/v2/estate/tree/list': { data: { id: '1', type: 3, name: '云杉' } },
  })
  onTestFinished(backend.end)
  const asked: string[] = []
  let answerTotals!: () => void
  const { result } = mountSetup(() =>
    usePagedDetail<{ id: number }>({
      orgEvent: 'submitRealTimeOrg',
      totals({ orgNodes }) {
        asked.push(`totals ${orgNodes[0].name}`)
        return new Promise(done => (answerTotals = () => done({ error: null, data: {}, result: {} })))
      },
      async page({ orgNodes }) {
        asked.push(`rows ${orgNodes[0].name}`)
        return { error: null, data: [{ id: 1 }], result: {} }
      },
    }),
  )
  await expect.poll(() => asked).toEqual(['totals 云杉', 'rows 云杉'])
  expect([backend.requests.length, result.record.list]).toEqual([1, []])
  answerTotals()
  await expect.poll(() => result.record.list).toEqual([{ id: 1 }])
})
