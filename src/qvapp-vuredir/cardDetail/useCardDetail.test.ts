import { expect, it } from 'vitest'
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
