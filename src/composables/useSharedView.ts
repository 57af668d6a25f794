import { inject, provide, type InjectionKey } from 'vue'

/** Tells the customer components that they are on the page behind a shared link. */
export interface SharedView {
  /** The viewer may send outside requests only, sees no comments and gets no control that writes. */
  readonly isGuest: boolean
}

const key: InjectionKey<SharedView> = Symbol('shared view')

export const provideSharedView = (view: SharedView) => provide(key, view)

/** Undefined on every other page. */
export const useSharedView = () => inject(key, undefined)
