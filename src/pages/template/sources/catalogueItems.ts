/** Items of the sources that offer several: as the catalogue shows them, and as a template stores them. */
import { documentKindByExtension } from '@/api/resourceFilesApi'
import type { DataSourceEntry, DataSourceOptionItem } from '@/api/template-records'
import { firstText, recordOf, type LooseRecord } from '@/utils/looseFields'
import { hasMark, isLocalUpload } from '../utils/deletedSources'
import { itemSubTitle, resolveSourceOptionId, sourceCodes } from '../utils/promptSources'

export interface CatalogueOptionItem {
  isOptionItem: true
  optionId: string
  sourceKey: string
  sourceCode: string
  sourceName: string
  [field: string]: any
}

export const itemLabel = (item: LooseRecord) =>
  firstText(item, 'name', 'templateName', 'title', 'fileName') ||
  firstText(item, 'extra.templateName', 'extra.title', 'extra.fileName', 'sourceName', 'optionId')

const docTypeOf = (item: LooseRecord) => firstText(item, 'docType', 'extra.docType', 'extra.type')

const identity = ({ sourceCode, sourceGroupCode }: LooseRecord, optionId: string) => ({
  optionId,
  sourceKey: `${sourceCode}::${optionId}`,
  sourceCode,
  sourceGroupCode,
  isOptionItem: true as const,
})

export function fetchedItem(record: LooseRecord, source: DataSourceEntry): CatalogueOptionItem {
  const text = (...paths: string[]) => firstText(record, ...paths)
  const optionId = resolveSourceOptionId(record, source)
  return {
    ...record,
    ...identity(source, optionId),
    id: record.id ?? optionId,
    fileId: text('fileId', 'extra.fileId', 'extra.fileKey'),
    itemId: text('itemId', 'extra.itemId') || optionId,
    title: text('title', 'extra.title'),
    fileName: text('fileName', 'extra.fileName', 'name'),
    docType: docTypeOf(record),
    sourceName:
      text('name', 'templateName', 'extra.templateName', 'extra.title', 'extra.fileName') ||
      source.sourceCode,
    sourceSubTitle: text('subTitle', 'content', 'extra.content'),
    skipOptionValidation: hasMark(record, 'skipOptionValidation'),
  }
}

function buildKnowledgeFileRef(item: LooseRecord, fallbackId = '') {
  const fileId = firstText(item, 'fileId', 'fileKey') || fallbackId.trim()
  if (!fileId) return undefined
  const skipOptionValidation =
    [item.sourceCode, item.sourceGroupCode].includes(sourceCodes.personal) &&
    hasMark(item, 'skipOptionValidation')
  return {
    fileId,
    itemId: skipOptionValidation ? '' : firstText(item, 'itemId', 'extra.itemId'),
    title: firstText(item, 'title', 'name', 'fileName', 'extra.title', 'extra.fileName'),
    fileName: firstText(item, 'fileName', 'title', 'name', 'extra.fileName', 'extra.title'),
    docType: docTypeOf(item),
    skipOptionValidation,
  }
}

/** A chosen item that the source no longer lists, rebuilt from what was stored of it. */
export function rebuiltItem(
  id: string,
  entry: DataSourceEntry,
  stored: LooseRecord = {},
): CatalogueOptionItem {
  const ref = buildKnowledgeFileRef(stored, id)!
  const file = { fileId: ref.fileId, title: ref.title || id, fileName: ref.fileName || id }
  const skipDeletedStateCheck = isLocalUpload(stored)
  const marks = { skipDeletedStateCheck, deleted: !skipDeletedStateCheck && hasMark(stored, 'deleted') }
  return {
    ...stored,
    ...identity(entry, id),
    ...file,
    ...marks,
    id,
    sourceName: firstText(stored, 'name', 'title', 'fileName') || id,
    sourceSubTitle: firstText(stored, 'sourceSubTitle', 'subTitle'),
    itemId: stored.itemId || id,
    docType: ref.docType,
    skipOptionValidation: hasMark(stored, 'skipOptionValidation'),
    extra: { ...stored.extra, ...file, ...marks, type: ref.docType },
  }
}

export const localFileTypes = ['doc', 'docx', 'xls', 'xlsx', 'pdf', 'md', 'markdown']

/** A file just uploaded. The personal knowledge base doesn't list it, so it is exempt from both checks. */
export function uploadedItem(file: LooseRecord): CatalogueOptionItem {
  const id = firstText(file, 'fileId', 'id')
  const name = firstText(file, 'name', 'fileName') || '未命名文件'
  const docType =
    documentKindByExtension[name.split('.').at(-1)!.toLowerCase()] ??
    documentKindByExtension[firstText(file, 'fileType').toLowerCase()] ??
    ''
  const skips = { skipOptionValidation: true, skipDeletedStateCheck: true }
  const fields = { fileId: id, itemId: id, title: name, fileName: name, docType, ...skips }
  return {
    ...identity({ sourceCode: sourceCodes.personal, sourceGroupCode: sourceCodes.personal }, id),
    ...fields,
    id,
    name,
    sourceName: '个人知识库',
    sourceCategory: 'knowledge',
    extra: { ...fields, type: docType, url: firstText(file, 'previewUrl', 'url') },
  }
}

export function buildSourceOptionSnapshotItem(item: CatalogueOptionItem): DataSourceOptionItem {
  const { sourceCode, sourceGroupCode, optionId } = item
  const name = itemLabel(item)
  const fileId = firstText(item, 'fileId', 'extra.fileId', 'extra.fileKey')
  const configured = (field: string) => item[field] || item.templateConfig?.[field] || ''
  return {
    sourceCode,
    sourceGroupCode,
    id: item.id ?? optionId,
    optionId,
    itemId: firstText(item, 'itemId', 'extra.itemId') || optionId,
    fileId,
    fileKey: fileId,
    docId: fileId,
    title: firstText(item, 'title', 'extra.title') || name,
    fileName: firstText(item, 'fileName', 'extra.fileName') || name,
    docType: docTypeOf(item),
    name,
    subTitle: itemSubTitle(item),
    skipOptionValidation: hasMark(item, 'skipOptionValidation'),
    skipDeletedStateCheck: isLocalUpload(item),
    content: configured('content'),
    llm: configured('llm'),
    systemLlm: configured('systemLlm'),
    templateConfig: recordOf(item.templateConfig),
    extra: recordOf(item.extra),
  }
}
