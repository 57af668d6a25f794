import { h } from 'vue'
import { expect, it, onTestFinished, vi } from 'vitest'
import { mount } from '@/qv-base/testing/mount'
import Radravue from './Radravue.vue'

// Vitest hoists this call above the imports, so the view gets the stub. Its button reports index
// 0, the first axis.
vi.mock('@/components/chart/RadarCharts.vue', () => ({
  default: {
    emits: ['getClickE'],
    setup:
      (_: object, { emit }: any) =>
      () =>
        h('button', { onClick: () => emit('getClickE', 0) }, '雷达图'),
  },
}))

it('a tapped axis shows its speeches from the first one on', async () => {
  const scrolled: string[] = []
  // A `function` rather than an arrow, as `this` has to be the element being scrolled.
  const scroll = vi.spyOn(Element.prototype, 'scrollIntoView').mockImplementation(function (
    this: Element,
    options,
  ) {
    // The tab strip scrolls smoothly at the same time, which cancels any other smooth scroll in older web views.
    if ((options as ScrollIntoViewOptions)?.behavior !== 'smooth') scrolled.push(this.textContent)
  })
  onTestFinished(() => scroll.mockRestore())
  const speeches = ['价格优势', '学区'].map(speechName => ({ speechId: speechName, speechName }))
  const { tap } = mount(Radravue, { realtimePoints: [{ dimensions: [{ name: '项目介绍', speeches }] }] })
  await tap('雷达图')
  // Exactly one scroll that is not smooth is expected, to an element whose text starts with the
  // dimension's name.
  await vi.waitFor(() => expect(scrolled).toEqual([expect.stringMatching(/^项目介绍/)]))
})
