import { inject, provide, type InjectionKey } from 'vue'

type ApplyEdit = () => Promise<boolean>
const key: InjectionKey<ApplyEdit> = Symbol('apply edit')

/** The page that shows the customer answers whether the user may change them, and offers to apply if not. */
export const provideApplyEdit = (openApplyEditPopup: ApplyEdit) => provide(key, openApplyEditPopup)

/** For components that several pages show; a page without an answer counts as `otherwise`. */
export const useApplyEdit = (otherwise = false): ApplyEdit => inject(key, async () => otherwise)
