/**
 * The frame of a very large page that several features extend (the customer page, the recording page).
 *
 * The page's composables and components share one context: the page's state, commands, and named places such as
 * 'cards' or 'popups'. Each part runs once in the page's setup, so page hooks, `useEvent` and `usePoll` work in it:
 *
 *   export default definePart(detail => {
 *     const { open } = addPopup(detail, { id: 'memo', load: () => import('../components/MemoPopup.vue') })
 *     detail.add('actions', { id: 'remark', run: open })  // an entry in one of the page's places
 *     return { openMemo: open }                           // others call detail.commands.openMemo()
 *   })
 *
 * The parts lie in the page's `parts/` folder and are listed in its `setUpDetail.ts`. `PlacedViews` renders a place.
 */
import { getCurrentInstance, inject, markRaw, provide, shallowReactive } from 'vue'
import type { Component, InjectionKey } from 'vue'

/** What a part puts into one of the page's places. */
export interface Entry {
  id: string
  /** Smaller comes first; 50 by default. */
  order?: number
  /** Reactive condition; the entry always applies without one. */
  when?(): boolean
}

export interface View extends Entry {
  view: Component
  /** Reactive props, listeners (`onRefresh`) and `ref`. */
  props?(): Record<string, unknown>
}

export interface Frame<Places, Commands> {
  readonly commands: Commands
  /** Makes commands available to the rest of the page. */
  offer(commands: Partial<Commands>): void
  add<P extends keyof Places>(place: P, entry: Places[P]): void
  /** The entries of a place that currently apply, in order. */
  placed<P extends keyof Places>(place: P): Places[P][]
}

export function createFrame<Places extends Record<keyof Places, Entry>, Commands extends object>(): Frame<
  Places,
  Commands
> {
  const commands = markRaw({} as Commands)
  const entries = new Map<keyof Places, Entry[]>()
  const entriesAt = (place: keyof Places) => {
    if (!entries.has(place)) entries.set(place, shallowReactive([]))
    return entries.get(place)!
  }
  return {
    commands,
    offer: offered => void Object.assign(commands, offered),
    add(place, entry) {
      const list = entriesAt(place)
      const order = entry.order ?? 50
      const next = list.findIndex(other => (other.order ?? 50) > order)
      list.splice(next < 0 ? list.length : next, 0, markRaw(entry))
    },
    placed: <P extends keyof Places>(place: P) =>
      entriesAt(place).filter(({ when }) => !when || when()) as Places[P][],
  }
}

/** Returns the pair of functions that provide and inject a page's context. */
export function definePageContext<Context>(pageName: string, create: () => Context) {
  const key: InjectionKey<Context> = Symbol(pageName)
  // A component can't inject what it provides itself, but the page's own composables need the context too.
  const ownContexts = new WeakMap<object, Context>()

  function provideContext(): Context {
    const context = create()
    provide(key, context)
    ownContexts.set(getCurrentInstance()!, context)
    return context
  }

  function useContext(): Context {
    const context = ownContexts.get(getCurrentInstance()!) ?? inject(key)
    if (!context) throw new Error(`This only works inside the ${pageName}`)
    return context
  }
  return [provideContext, useContext] as const
}
