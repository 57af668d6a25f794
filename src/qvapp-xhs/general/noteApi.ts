/*
 * Wraps the requests for notes, content categories and knowledge bases, and evens out the
 * differing shapes of their answers. Lists are looked for at several depths of a response and
 * texts under several field names, and the first usable candidate wins. Failed requests aren't
 * caught here, so callers have to handle the rejection.
 */
import { GET, POST } from '@/qv-base/http/http'
import { servicePrefixes } from '@/qv-base/http/servicePrefixes'

/**
 * Every field is optional, and several carry the same fact under different names; noteRow and
 * noteIdOf in the notes module decide which one counts.
 */
export interface NoteRecord {
  id?: string
  title?: string
  content?: string
  status?: string | number
  publishStatus?: string | number
  publishFlag?: string | number
  published?: boolean | number | string
  statusLabel?: string
  statusDesc?: string
  publishStatusDesc?: string
  publishDesc?: string
  updateTime?: string
  createTime?: string
  author?: string
  sessionId?: string
  conversationId?: string
}
export interface NoteChoice {
  label: string
  value: string
}

const prefix = servicePrefixes.XHSAGENT
export const noteStreamPath = `${prefix}/generate-property-note`

/**
 * The first array wins even when it is empty, so candidates go from the most specific to the
 * least. Empty entries are dropped, which lets callers read fields without checking.
 */
const firstList = (...candidates: unknown[]) =>
  ((candidates.find(Array.isArray) ?? []) as any[]).filter(Boolean)
/**
 * Skips null, undefined and '' but keeps 0, which becomes '0'. Without a candidate the result is
 * '', which isComplete then rejects.
 */
const firstText = (...candidates: unknown[]) =>
  String(candidates.find(value => value != null && value !== '') ?? '')
const isComplete = ({ label, value }: NoteChoice) => Boolean(label && value)

export async function getContentCategories(): Promise<NoteChoice[]> {
  const { data } = await GET({
    url: '/agent-survey/agents/dictionaries',
    params: { dictType: 'CONTENT_CATEGORY' },
  })
  // An entry without a numeric sortOrder is ordered by its position in the response, counted from
  // 0 and compared directly with the sortOrder of the others.
  return firstList(data?.data, data)
    .map(({ dictName, dictValue, dictCode, sortOrder }, index) => ({
      label: firstText(dictName, dictValue, dictCode),
      value: firstText(dictValue, dictCode),
      order: Number.isFinite(parseFloat(sortOrder)) ? parseFloat(sortOrder) : index,
    }))
    .filter(isComplete)
    .sort((one, other) => one.order - other.order)
}

export async function getKnowledgeBases(): Promise<NoteChoice[]> {
  const response: any = await GET({ url: `${prefix}/knowledge-base-files` })
  return firstList(response.data?.data, response.data, response.list, response)
    .map(file => ({
      value: firstText(file.knowledgeBaseFileId, file.knowledgeFileId, file.id, file.fileId, file.file_id),
      label: firstText(
        file.knowledgeBaseFileName,
        file.knowledgeFileName,
        file.name,
        file.fileName,
        file.file_name,
      ),
    }))
    .filter(isComplete)
}

export async function listNotes(page = 1, size = 10): Promise<NoteRecord[]> {
  // Pages count from 1, so page 3 of size 10 starts at offset 20.
  const response: any = await POST({
    url: `${prefix}/notes`,
    params: { page, size, offset: (page - 1) * size },
  })
  return [response.data?.content, response.data, response.list].find(Array.isArray) ?? []
}

/**
 * The id is encoded so that a slash or question mark in it can't change the path.
 */
export const getNote = (id: string) => GET<NoteRecord>({ url: `${prefix}/notes/${encodeURIComponent(id)}` })

export const publishNote = (params: { id: string; sessionId: string; title: string; content: string }) =>
  POST({ url: `${prefix}/notes/publish`, params, isFormatParams: true })
