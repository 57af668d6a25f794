import { ref } from 'vue'
import { expect, it, onTestFinished } from 'vitest'
import { useBackend } from '@/qv-base/testing/backend'
import { mount } from '@/qv-base/testing/mount'
import type { QuantumTempCondition } from '@/services/quantumStorage'
import MyMethod from '../dataMethod/myMethod.page.vue'
import { useBoardCards } from './useBoardCards'

const limit = (count: number) => `{"limit":${count}}`

it('keeps new card settings, loads without waiting for them, and saves them in turn before the editor loads', async () => {
  let config = limit(3)
  const arrivals: (() => void)[] = []
  const template = () => ({
    cardGroupVOList: [
      {
        groupId: '1',
        cardInfoList: [{ templateCardId: 1, type: 'focus', name: '关注点', hasUse: true, config }],
      },
    ],
  })
  const backend = useBackend({
    'POST /quantum/card/template': () => ({ data: template() }),
    'GET /quantum/card/template/1': () => ({ data: template() }),
    'POST /quantum/card/info/save': ({ data }) =>
      new Promise(done => {
        arrivals.push(() => {
          config = data.config
          done({})
        })
      }),
  })
  onTestFinished(backend.end)
  const sent = (path: string) => backend.requests.filter(request => request.path.split('?')[0] === path)
  const filter = { tabIndex: 'all', ptabIndex: '0', pdate: ['a', 'b'], tempCondition: { conditions: [] } }
  const board = useBoardCards('1', ref(filter as unknown as QuantumTempCondition))
  await board.cardTemplate()

  board.cardClick('focus', 0, false, { config: limit(6) })
  board.cardClick('focus', 0, false, { config: limit(10) })
  await board.cardTemplate()
  expect(board.cardList.value).toMatchObject([{ config: limit(10) }])
  await expect.poll(() => board.cardList.value[0].resData).toEqual({})

  mount(MyMethod, {}, '/?isAdd=0&id=1')
  for (const at of [0, 1]) {
    await expect.poll(() => arrivals).toHaveLength(at + 1)
    expect(sent('/quantum/card/template/1')).toEqual([])
    arrivals[at]()
  }
  await expect.poll(() => sent('/quantum/card/template/1')).toHaveLength(1)
  expect(config).toBe(limit(10))
})
