/*
 * Holds one reactive material list, for the project or for the AI clone, and feeds it from two
 * sides. `reload` merges in what the service has, while a picker works through `context` and
 * replaces the list with its own.
 */
import { ref } from 'vue'
import { showToast } from '@/platform/dialogs'
import { onPageShow } from '@/platform/pages'
import { failureText } from '@/qv-base/http/failure'
import { getCardSendConfig, type CardId } from '../selfCard/cardApi'
import { isOtherKind } from '../selfCard/materials/cardFiles'
import type { MaterialPickerContext } from '../selfCard/materials/materialSources'
import { allFileGroups, documentFileGroups } from '../selfCard/materials/selfCardEditMaterials'
import { buildSections, emptySections, itemsOf, mergeSections, removedText, takeFiles } from './sendMaterials'

const kinds = {
  project: { appFileType: 1, allowedGroups: allFileGroups, field: 'estateFileGroups' },
  ai: { appFileType: 2, allowedGroups: documentFileGroups, field: 'aiFileGroups' },
} as const

/** One material list, with the ways to add to it. After a chat import it merges in the service's files. */
export function useMaterialList(kind: keyof typeof kinds, cardId: () => CardId) {
  const { appFileType, allowedGroups, field } = kinds[kind]
  const sections = ref(emptySections())
  // Set when the picker opens the chat app and cleared at the next page show, so one import causes
  // one reload there.
  let isImporting = false

  /** Takes in what the service has. Returns whether it was known. */
  async function reload() {
    if (!cardId()) return false
    try {
      const built = buildSections((await getCardSendConfig(cardId())).data?.[field], allowedGroups)
      // The list is read after the request has ended, so ticks made meanwhile are kept.
      sections.value = mergeSections(sections.value, built.sections)
      if (built.dropped) showToast(removedText(built.dropped))
      return true
    } catch (error) {
      // The list stays as it was, and the caller learns of the failure by `false`.
      showToast(failureText(error))
      return false
    }
  }
  onPageShow(() => {
    if (isImporting) void reload()
    isImporting = false
  })

  const context = (): MaterialPickerContext => ({
    cardId: cardId(),
    appFileType,
    allowedGroups,
    currentFiles: () => itemsOf(sections.value),
    // `files` is the complete new list: whatever it lacks disappears from the sections.
    onFilesChange(files) {
      const passing = files.filter(file => !isOtherKind(file, allowedGroups))
      if (passing.length < files.length) showToast(removedText(files.length - passing.length))
      sections.value = takeFiles(sections.value, passing)
    },
    onOpenWechat: () => (isImporting = true),
    onWechatOpened: reload,
  })
  return { sections, allowedGroups, context, reload }
}
