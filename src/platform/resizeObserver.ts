/**
 * While a style sheet loads, WebKit reports new elements to a ResizeObserver as 0 × 0, and a windowed list then drops
 * those rows for good. Such reports are held back: the real size follows as soon as the page has its layout.
 */
const isStyleLoading = () =>
  [...document.querySelectorAll<HTMLLinkElement>('link[rel=stylesheet]')].some(link => !link.sheet)

const lacksLayout = ({ target, contentRect: { width, height } }: ResizeObserverEntry) =>
  !width && !height && isStyleLoading() && target.getBoundingClientRect().height > 0

export const withLayoutOnly = (Native: typeof ResizeObserver): typeof ResizeObserver =>
  class extends Native {
    constructor(callback: ResizeObserverCallback) {
      super((entries, observer) => {
        const measured = entries.filter(entry => !lacksLayout(entry))
        if (measured.length) callback.call(observer, measured, observer)
      })
    }
  }
