/** The ways in which files get into a card's list. Each hands `onChange` the whole new list. */
import { AppConfig } from '@/config/baseUrl'
import { showToast } from '@/platform/dialogs'
import { events } from '@/platform/events'
import { chooseFiles, type FileInfo } from '@/platform/files'
import { masked } from '@/platform/masked'
import { openPage, pageUrl } from '@/platform/pages'
import type { PhoneError } from '@/platform/phone'
import { openMiniProgram } from '@/platform/share'
import { isOk } from '@/qv-base/http/http'
import { appEvents } from '@/qv-base/utils/globalData'
import { uploadFileInParts } from '@/qv-base/utils/sliceFile'
import { watermark } from '@/qv-base/utils/watermark'
import type { CardFile, CardId } from '../cardApi'
import { entryKey, uniqueFiles } from './cardFiles'
import {
  cancelOverlayRestore,
  fileNameExtensionUpper,
  knowledgeBaseNames,
  knowledgeSource,
  pickedFileName,
  scheduleOverlayRestore,
  splitFilesByFormat,
  splitFilesBySize,
} from './selfCardEditMaterials'

/**
 * What a screen lends to the pickers. The list stays with the screen: a picker reads it through
 * `currentFiles` and hands back a new array through `onFilesChange`.
 */
export interface MaterialPickerContext {
  cardId: CardId
  /** Tells the chat import which list the files are for: 1 project materials, 2 the AI's files. */
  appFileType: 1 | 2
  /** Read when the files arrive, as the list may have changed meanwhile. */
  currentFiles(): CardFile[]
  allowedGroups: readonly string[]
  onFilesChange(files: CardFile[]): void
  onOpenWechat(): void
  /** The mini program has been launched. */
  onWechatOpened?(): void
}

/**
 * Appends the new entries in their order and drops those that `entryKey` finds in the list already
 * or twice among the added.
 */
export function addFiles({ currentFiles, onFilesChange }: LocalFileChoice, added: CardFile[]) {
  const current = currentFiles()
  // With three files on the card, two new ones get the numbers 4 and 5. The entry is spread last,
  // so an `id` or `sortNo` of its own wins over these defaults.
  const numbered = added.map((file, index) => ({ id: 0, sortNo: current.length + index + 1, ...file }))
  const keys = new Set(current.map(entryKey))
  onFilesChange([...current, ...uniqueFiles(numbered).filter(file => !keys.has(entryKey(file)))])
}

/**
 * Rows from `toKnowledgeRow` have an `id` whatever the record held, possibly an empty one, so it
 * is tried last for `fileId`. An empty `source` falls back to the name of the knowledge base.
 */
function knowledgeFile(entry: Record<string, any>, sourceCode: string): CardFile {
  return {
    bizType: sourceCode === knowledgeSource.personal ? 4 : 2,
    fileId: entry.fileId ?? entry.optionId ?? entry.itemId ?? entry.fileKey ?? entry.id,
    fileName: entry.fileName || entry.title || entry.name || '',
    fileType: entry.fileType || entry.docType || entry.type || '',
    fileExtension: entry.fileExtension,
    fileSize: entry.fileSize ?? entry.size ?? 0,
    source: entry.source || knowledgeBaseNames[sourceCode],
    sourceCode,
    previewUrl: entry.previewUrl || entry.url || '',
  }
}

export async function openSelectKnowledge(
  context: MaterialPickerContext,
  sourceCode: string = knowledgeSource.project,
) {
  // Subscribed before the page opens, so that the choice can't be missed. Entries without a file
  // id are dropped, and an empty choice leaves the list alone.
  const stop = events.once(appEvents.selectKnowledgeSelected, (chosen?: Record<string, any>[]) => {
    if (chosen?.length)
      addFiles(
        context,
        chosen.map(entry => knowledgeFile(entry, sourceCode)).filter(file => file.fileId),
      )
  })
  // The groups travel as JSON because a page query is text. The project base is the default, so
  // its code is left out.
  const query = {
    allowedGroups: JSON.stringify(context.allowedGroups),
    ...(sourceCode !== knowledgeSource.project && { sourceCode }),
  }
  // If the page didn't open, the listener is removed; otherwise it would take a later choice,
  // perhaps one for another list.
  if (!(await openPage(pageUrl('/pages/selectKnowledge/selectKnowledge', query))).ok) stop()
}

/** The test environment opens the trial build. */
export const cardMiniProgram = (path: string) =>
  ({ id: AppConfig.miniProgramId, path, type: AppConfig.env === 'test' ? 2 : 0 }) as const

/**
 * Launches the mini program with the card and the target list in its path. It adds nothing to the
 * list itself, and a failed launch ends in a toast, not in a rejection.
 */
export async function importFileFromWechat(context: MaterialPickerContext) {
  const { cardId, appFileType } = context
  context.onOpenWechat()
  try {
    await openMiniProgram(
      cardMiniProgram(pageUrl('/pages/importFileWechat/importFileWechat', { cardId, appFileType })),
    )
    context.onWechatOpened?.()
  } catch (thrown) {
    showToast((thrown as PhoneError).reason === 'notAvailable' ? '微信服务未安装' : '打开微信小程序失败')
  }
}

/** What to say about picked files that were left out; '' when there are none. */
export function fileFilterText(wrongFormat: number, tooLarge: number, total: number) {
  // The counts must not overlap, or their sum could miss `total`. Of five files, 2 wrong and 1 too
  // large gives the text with both numbers; 2 and 3 leaves nothing over and gives the general one.
  if (wrongFormat && tooLarge)
    return wrongFormat + tooLarge === total
      ? '所选文件格式或大小不支持'
      : `已过滤${wrongFormat}个格式不支持、${tooLarge}个超过大小限制的文件`
  if (wrongFormat)
    return wrongFormat === total ? '所选的文件格式不支持' : `已过滤${wrongFormat}个格式不支持的文件`
  if (tooLarge) return tooLarge === total ? '所选文件大小超出限制' : `已过滤${tooLarge}个超过大小限制的文件`
  return ''
}

/**
 * Resolves to an empty list after a cancel or a failure, so the caller needs no `catch`. A cancel
 * stays silent, and a refusal shows the phone's own message.
 */
async function pickFiles(onChosen: () => void, fileTypes?: string[]): Promise<FileInfo[]> {
  const hadWatermark = watermark.visible
  if (hadWatermark) watermark.hide()
  // A restore still pending from an earlier pick would bring the watermark back during this one.
  cancelOverlayRestore()
  try {
    return await chooseFiles({ multiple: true, maxCount: 10, fileTypes, onChosen })
  } catch (thrown) {
    const { code, reason, message } = thrown as PhoneError
    if (code === 9012005) showToast('文件类型不支持，请重新选择')
    else if (reason !== 'cancelled') showToast(reason === 'refused' ? message : '文件读取失败，请重新选择')
    return []
  } finally {
    scheduleOverlayRestore(hadWatermark)
  }
}

type LocalFileChoice = Pick<MaterialPickerContext, 'currentFiles' | 'onFilesChange'> & {
  /** All groups when absent. */
  allowedGroups?: readonly string[]
  /** Extensions that the picker offers. */
  fileTypes?: string[]
}

/**
 * Filters the picked files by format, then by size, uploads the rest, adds the successes in one
 * step and sums up the losses in one toast.
 */
export async function chooseLocalFiles(context: LocalFileChoice) {
  // Does nothing until `onChosen` has shown the mask, as `end` is also called when no file was
  // chosen.
  let end = () => {}
  // The card can't be saved until the files are on it.
  const onChosen = () => void masked('上传中...', () => new Promise<void>(done => (end = done)))
  const picked = await pickFiles(onChosen, context.fileTypes)
  const byFormat = context.allowedGroups
    ? splitFilesByFormat(picked, context.allowedGroups)
    : { validFiles: picked, invalidFiles: [] }
  // Looks at files of a fitting format alone, so a file is counted under one reason at most.
  const { validFiles, invalidFiles: tooLarge } = splitFilesBySize(byFormat.validFiles)
  const uploaded: CardFile[] = []
  try {
    // Uploading one after another keeps the order in which the files were picked.
    for (const file of validFiles) {
      const { code, data } = await uploadFileInParts({ fileName: file.name, filePath: file.path })
      if (!isOk(code) || !data?.id) continue
      const fileName = pickedFileName(file, { name: data.name })
      uploaded.push({
        bizType: 1,
        fileId: data.id,
        fileName,
        fileType: fileNameExtensionUpper(fileName),
        fileSize: data.size ?? file.size ?? 0,
        source: '本地文件',
        previewUrl: data.url || data.previewUrl || '',
      })
    }
  } finally {
    // Also runs when an upload throws; otherwise the mask would stay over the page.
    end()
  }
  if (validFiles.length) addFiles(context, uploaded)
  const failed = validFiles.length - uploaded.length
  // A `failed` of 0 is filtered out like an empty text. Three picked, one too large and one failed
  // upload give '已过滤1个超过大小限制的文件，1个文件上传失败'.
  const texts = [
    fileFilterText(byFormat.invalidFiles.length, tooLarge.length, picked.length),
    failed && `${failed}个文件上传失败`,
  ]
  if (texts.some(Boolean)) showToast(texts.filter(Boolean).join('，'))
}
