/*
 * Mounts two cards whose last load failed, taps the failure notice and checks what each one asks
 * the board to load. The patch must carry the tab on show, because the board blanks a failed
 * card's stored data before it loads the card again.
 */
import { expect, it, vi } from 'vitest'
import { mount } from '@/qv-base/testing/mount'
import RiskWarningCard from './RiskWarningCard.vue'
import SalesHotWord from './SalesHotWord.vue'

const dimensions = [
  { dimensionId: '', dimensionName: '全部' },
  { dimensionId: '7', dimensionName: '价格' },
]
// The hot word patch hands back its dimension list with `upList: true`, which lets the loader skip
// the request for that list.
it.each([
  ['risk_warning', RiskWarningCard, { num: 3, dimension: 'review' }, { dimension: 'review' }],
  [
    'sales_hot_word',
    SalesHotWord,
    { dimensions, dimensionId: '7' },
    { upList: true, dimensionId: '7', dimensions },
  ],
])('%s repeats a failed load for the tab on show', (type, component, resData, patch) => {
  const onCardClick = vi.fn()
  const config = JSON.stringify({ dimensionList: ['all', 'review'] })
  const itemData = { cardInfoId: '1', name: '卡片', hasUse: true, type, config, resData, loadFailed: true }
  const { root } = mount(component, { itemData, index: 0, onCardClick })
  root.querySelector<HTMLElement>('.card-failure')!.click()
  expect(onCardClick).toHaveBeenCalledWith(type, 0, true, patch)
})
