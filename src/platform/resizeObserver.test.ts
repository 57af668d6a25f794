/*
 * Feeds withLayoutOnly a hand-made observer class, so the test itself decides which sizes are
 * reported and when, and collects in `seen` what gets through to the callback.
 */
import { expect, it } from 'vitest'
import { withLayoutOnly } from './resizeObserver'

it('holds back the size of an element that has no layout yet, and only that', () => {
  let report: (sizes: [HTMLElement, number][]) => void = () => {}
  const Observer = withLayoutOnly(
    class {
      constructor(callback: ResizeObserverCallback) {
        report = sizes =>
          callback(
            sizes.map(([target, side]) => ({ target, contentRect: { width: side, height: side } })) as never,
            this as never,
          )
      }
    } as never,
  )
  const row = document.createElement('div')
  row.getBoundingClientRect = () => ({ height: 84 }) as DOMRect
  const hidden = document.createElement('div')
  const seen: unknown[] = []
  new Observer(entries => seen.push(entries.map(({ target, contentRect }) => [target, contentRect.height])))

  const sheet = document.createElement('link')
  sheet.rel = 'stylesheet'
  Object.defineProperty(sheet, 'sheet', { value: null, configurable: true })
  document.head.append(sheet)
  // The row is 84 high but reported as 0 while the link has no sheet. Nothing is left of this
  // report, so the callback isn't called at all.
  report([[row, 0]])
  // The detached element really has no height, so its entry passes while the row beside it is
  // filtered out.
  report([
    [row, 0],
    [hidden, 0],
  ])
  report([[row, 84]])
  Object.defineProperty(sheet, 'sheet', { value: {} })
  // With the sheet loaded, 0 counts as a real size.
  report([[row, 0]])
  sheet.remove()
  expect(seen).toEqual([[[hidden, 0]], [[row, 84]], [[row, 0]]])
})
