import { createApp } from 'vue'
import { expect, it } from 'vitest'
import { dateText } from '../../utils/period'
import DateSelect from './DateSelect.vue'

it('names the years of a range that is shorter than all time', () => {
  const root = document.createElement('div')
  const app = createApp(DateSelect, {
    ptabIndex: '4',
    pdate: ['2024-01-01 00:00:00', `${dateText()} 23:59:59`],
  })
  app.mount(root)
  expect(root.querySelector('.range')?.textContent).toContain(`2024年至${dateText().slice(0, 4)}年`)
  app.unmount()
})
