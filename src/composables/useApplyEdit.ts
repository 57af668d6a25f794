import { inject, provide, type InjectionKey } from 'vue'

type ApplyEdit = () => Promise<boolean>
const key: InjectionKey<ApplyEdit> = Symbol('apply edit')

/** The page provides a check of the right to edit its customer, which offers to request the right if it is missing. */
export const provideApplyEdit = (openApplyEditPopup: ApplyEdit) => provide(key, openApplyEditPopup)

/** For components used on several pages; resolves to `otherwise` on a page that provides no check. */
export const useApplyEdit = (otherwise = false): ApplyEdit => inject(key, async () => otherwise)
