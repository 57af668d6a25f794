import { inject, provide, type InjectionKey } from 'vue'
import type { CommentRecord } from '@/api/customerCommentApi'

/** Tells the customer components that they are on the page behind a shared link. */
export interface SharedView {
  /** The viewer may send outside requests only, and gets no control that writes. */
  readonly isGuest: boolean
  /** A guest's comments: all of them, or those on the field or point with this name. */
  guestComments(targetName?: string): Promise<{ data: CommentRecord[] }>
}

const key: InjectionKey<SharedView> = Symbol('shared view')

export const provideSharedView = (view: SharedView) => provide(key, view)

/** Undefined on every other page. */
export const useSharedView = () => inject(key, undefined)
