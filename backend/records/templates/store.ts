/** The prompts and drafts of the sample project's templates. */
import type { TemplateDetail } from '../../../src/api/template-records'
import { world } from '../../world'
import type { Template } from '../../world/templates'
import { recordingFileRow } from '../recordingFiles'
import { resultOf } from './results'
import { findScene, presetsOf } from './scenes'

export interface Draft extends TemplateDetail {
  historyId: string
  draftStatus: number
}
export interface TemplateState {
  /** The template as the service delivered it. */
  original: TemplateDetail
  originalPart: Template['part']
  /**
   * Starts out as the very same object as `original`, so a change made in place would alter both.
   */
  published: TemplateDetail
  draft?: Draft
}

function deliveredDetail({ id, templateName, content, level1Type, level2Type }: Template): TemplateDetail {
  // Only customer-intent templates get levels: the string spreads into 'A', 'B', 'C' and 'D',
  // which become four enabled configs below.
  const levels = level2Type === 'customer-intent' ? [...'ABCD'] : []
  // `priceDocuments` is declared further down, so a call made before the module has finished
  // loading would throw here.
  const withFiles = id === '410004' ? [priceDocuments] : []
  return {
    templateName,
    content,
    level1Type,
    level2Type,
    sceneCode: level2Type,
    sceneName: findScene(level2Type)?.sceneName,
    llm: `请根据提供的记录写一份「${templateName}」：${content}。\n只写记录中出现的事实，分点列出。`,
    templateConfig: { intentLevelConfigs: levels.map(level => ({ level, enabled: true })) },
    dataSourceList: [...presetsOf(level2Type), ...withFiles],
    version: 1,
  }
}

/** The second of these has since been recycled. */
const priceDocuments = {
  sourceCode: 'knowledge-base',
  sourceName: '项目知识库',
  sourceGroupCode: 'knowledge-base',
  sourceGroupName: '项目知识库',
  sourceCategory: 'knowledge',
  sourceSnapshot: { selectedItems: ['5121', '5123'].map(id => ({ id, name: world.library.find(id)?.name })) },
}

let histories = 0
/**
 * The counter is raised before it is added, so the first id is '4900001'.
 */
export const newHistoryId = () => String(4_900_000 + ++histories)

/** Templates that start with a draft: its status and the recording it was checked on. */
const sampleDrafts: Record<string, [status: number, recordingId?: string] | undefined> = {
  '410006': [3, '701000012'],
  '410007': [4, '701000011'],
  '410033': [1],
}

function sampleDraft(id: string, published: TemplateDetail): Draft | undefined {
  // An id missing from the table falls back to an empty tuple, which leaves the status undefined
  // and ends the function on the next line.
  const [draftStatus, bizId = ''] = sampleDrafts[id] ?? []
  if (!draftStatus) return undefined
  const recording = world.recordings.find(bizId)
  // Only status 3 carries a result, so of the samples just '410006' has one worked out.
  const text = draftStatus === 3 ? resultOf(published, { bizId }) : ''
  return {
    ...published,
    historyId: newHistoryId(),
    draftStatus,
    bizDataSnapshot:
      recording && JSON.stringify(recordingFileRow(recording, world.people.get(recording.userId))),
    validationResult: { rawResult: text, displayText: text },
  }
}

const states = new WeakMap<Template, TemplateState>()

export function stateOf(template: Template): TemplateState {
  // Built on first request and then kept for that template object, so a sample draft draws its
  // history id once. The map is weak: an entry can go away with its template.
  if (!states.has(template)) {
    const original = deliveredDetail(template)
    states.set(template, {
      original,
      originalPart: template.part,
      published: original,
      draft: sampleDraft(template.id, original),
    })
  }
  return states.get(template)!
}

/** Summaries are numbered by the last two digits of their template's id, so these must differ. */
export function freeTemplateId() {
  // Candidates run from '50' to '99'. If ids ending in '50' and '51' exist, the result is
  // '410052'; once all fifty are taken, it is undefined.
  const suffixes = Array.from({ length: 50 }, (_, index) => String(50 + index))
  const free = suffixes.find(suffix => !world.templates.some(({ id }) => id.endsWith(suffix)))
  return free && `4100${free}`
}
