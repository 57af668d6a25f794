import { useLoad } from '@/composables/useLoad'
import { useSubmit } from '@/composables/useSubmit'
import { ask } from '@/platform/dialogs'

export interface SettingCard {
  title: string
  active: boolean
}
/** T: what the server keeps of it; C: what can be chosen. */
export interface Setting<T, C extends SettingCard> {
  title: string
  desc: string
  /** Of the dialog that asks before a change; "切换为【…】" follows the text. */
  switchTitle: string
  switchText: string
  /** Each choice then has a row of its own. */
  icon?: string
  load(): Promise<T | null | undefined>
  cards(known: T): C[]
  /** Who changed it last, and when. */
  last(known: T): [name?: string, time?: string]
  save(choice: C, known: T): Promise<unknown>
  /** The fields of T that a saved choice changes. */
  chosen(choice: C): Partial<T>
}

/** A setting that the whole project shares. A change is confirmed, saved and read back from the server. */
export function useSetting<T, C extends SettingCard>(
  setting: Pick<Setting<T, C>, 'load' | 'save' | 'chosen' | 'switchTitle' | 'switchText'>,
) {
  // Wrapped, because an empty value is a valid setting too. A response without data leaves the setting as it was.
  const state = useLoad(async (): Promise<{ known: T }> => ({
    known: (await setting.load()) ?? state.data?.known ?? ({} as T),
  }))

  const { submit: choose, busy } = useSubmit(async (choice: C) => {
    if (!state.data || choice.active) return
    const content = `${setting.switchText}\n切换为【${choice.title}】`
    if (!(await ask({ title: setting.switchTitle, content }))) return
    const { known } = state.data
    await setting.save(choice, known)
    // Also right while the new state is being read, and when that fails.
    state.data = { known: { ...known, ...setting.chosen(choice) } }
    await state.refresh()
  })

  return { state, busy, choose }
}
