import { createApp } from 'vue'
import { expect, it } from 'vitest'
import { standIn } from '@/platform/phone'
import { rowOf } from '@/services/customerRow'
import CustomerCell from './CustomerCell.vue'

it.each([true, false])("hands the customer's page a grade only when the card shows it: %s", show => {
  let row: ReturnType<typeof rowOf>
  const putBack = standIn('pages', {
    openPage: async () => {
      row = rowOf('7')
      return { ok: true }
    },
  })
  const root = document.createElement('div')
  const app = createApp(CustomerCell, {
    info: { vorId: '7', cusName: '林晓', cusPhone: '138****6620', intentLevel: 'A' },
    cardConfig: [{ cardName: '意向等级', cardValue: 'intent_level', show }],
  })
  app.mount(root)
  root.querySelector('article')!.click()
  // Nothing is awaited after the click, so the page has to be opened within the click itself.
  expect(row).toMatchObject({ cusName: '林晓', cusPhone: '138****6620', intentLevel: show ? 'A' : '' })
  app.unmount()
  putBack()
})
