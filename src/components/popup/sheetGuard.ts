import type { InjectionKey } from 'vue'

export interface SheetGuard {
  /** For buttons that only close the sheet: runs `close` unless the user keeps what was typed. */
  leave(close: () => void): Promise<void>
  /** For a field that keeps its text to itself. Returns a function that removes the check. */
  addCheck(isUnsaved: () => boolean): () => void
}
export const sheetGuardKey: InjectionKey<SheetGuard> = Symbol('sheetGuard')
