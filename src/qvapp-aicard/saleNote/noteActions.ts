/*
 * Builds the actions offered for a sale note. The user's permissions decide which ones are in the
 * list, and the state of the note decides which of those are disabled.
 */
import type { SaleNote } from '@/api/noteApi'
import { checkCardPermission } from '@/utils/cardPermission'

export interface NoteAction {
  type: 'share' | 'bind' | 'cut' | 'order' | 'detail' | 'delete'
  text: string
  icon: string
  /** The usage event. */
  usage: string
  /**
   * The permission code it needs; without one the action is open to everybody.
   */
  right?: string
  disabled?: boolean
  /** The host closes the sheet when it shows its own popup. */
  staysOpen?: boolean
}

/**
 * `cutting` disables both the cut and the deletion, `noCut` the cut alone.
 */
export function noteActions({ cutting, noCut }: SaleNote): NoteAction[] {
  // prettier-ignore
  const actions: NoteAction[] = [
    { type: 'share', text: '分享', icon: 'share', usage: 'shareAudio', right: 'app:av:audio:audio_share', staysOpen: true },
    { type: 'bind', text: '绑定', icon: 'link', usage: 'bind' },
    { type: 'cut', text: '录音剪辑', icon: 'cut', usage: 'audioCut', right: 'app:av:audio:audio_cut', disabled: cutting || noCut, staysOpen: true },
    { type: 'order', text: '创建来访单', icon: 'user-plus', usage: 'createVisitForm' },
    { type: 'detail', text: '详细', icon: 'info', usage: 'detail' },
    { type: 'delete', text: '删除', icon: 'trash', usage: 'deleteAudio', right: 'app:an:audio_delete', disabled: cutting },
  ]
  return actions.filter(({ right }) => !right || checkCardPermission(right))
}
