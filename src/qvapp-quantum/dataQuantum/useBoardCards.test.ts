import { ref } from 'vue'
import { expect, it, onTestFinished } from 'vitest'
import { useBackend } from '@/qv-base/testing/backend'
import type { QuantumTempCondition } from '@/services/quantumStorage'
import { useBoardCards } from './useBoardCards'

it('keeps new card settings when the period changes before they are saved', async () => {
  let config = '{"limit":3}'
  let arrive = () => {}
  const card = () => ({ templateCardId: 1, type: 'focus', name: '关注点', config })
  const backend = useBackend({
    'POST /quantum/card/template': () => ({
      data: { cardGroupVOList: [{ groupId: '1', cardInfoList: [card()] }] },
    }),
    'POST /quantum/card/info/save': ({ data }) =>
      new Promise(done => {
        arrive = () => {
          config = data.config
          done({})
        }
      }),
  })
  onTestFinished(backend.end)
  const filter = { tabIndex: 'all', ptabIndex: '0', pdate: ['a', 'b'], tempCondition: { conditions: [] } }
  const board = useBoardCards('1', ref(filter as unknown as QuantumTempCondition))
  await board.cardTemplate()

  board.cardClick('focus', 0, false, { config: '{"limit":10}' })
  const reload = board.cardTemplate()
  await expect.poll(() => backend.paths()).toContain('POST /quantum/card/info/save')
  arrive()
  await reload
  expect(board.cardList.value).toMatchObject([{ config: '{"limit":10}' }])
})
