/** Attachments and skills travel inside the message text. This module writes and reads that layout. */
import {
  attachmentKind,
  distinctAttachments,
  distinctBy,
  normalizeClawAttachment,
  type ClawAttachment,
} from './clawAttachment'

export interface SkillReference {
  name: string
}

export type ClawSegment =
  | { type: 'text'; text: string }
  | { type: 'attachment'; kind: 'knowledge' | 'file'; name: string; file: ClawAttachment; raw: string }

export interface ClawMessageText {
  rawText: string
  displayRawText: string
  text: string
  segments: ClawSegment[]
  skills: SkillReference[]
  files: ClawAttachment[]
  unplacedFiles: ClawAttachment[]
}

const opening = '请使用以下技能完成任务：'
const closing = '。'

// A backslash protects the closing bracket, so that any name reads back as it was written.
const escapeName = (name: string) => name.replace(/[\\】]/g, '\\$&')

function readName(text: string, from: number) {
  const match = /^((?:\\[\s\S]|[^\\】])*)】/.exec(text.slice(from))
  return match && { name: match[1].replace(/\\([\s\S])/g, '$1').trim(), end: from + match[0].length }
}

export const normalizeSkills = (skills: readonly SkillReference[] = []): SkillReference[] =>
  distinctBy(
    skills.map(({ name }) => ({ name: name.trim() })).filter(({ name }) => name),
    ({ name }) => name,
  )

export function buildMessageText(words: string, files: ClawAttachment[], skills: SkillReference[]) {
  const markers = files.map(
    file => `【${attachmentKind(file) === 'knowledge' ? '知识库' : '附件'}：${escapeName(file.name)}】`,
  )
  const body = [...markers, words].join(' ')
  const items = normalizeSkills(skills).map(({ name }) => `【技能名或别名为：${escapeName(name)}】`)
  return items.length ? `${body}\n\n${opening}${items.join('、')}${closing}` : body
}

/** Empty when the instruction is invalid. */
function readSkills(instruction: string): SkillReference[] {
  if (!instruction.startsWith(opening) || !instruction.endsWith(closing)) return []
  let rest = instruction.slice(opening.length, -closing.length)
  const skills: SkillReference[] = []
  for (;;) {
    const start = /^【\s*技能名或别名为\s*[:：]\s*/.exec(rest)
    const item = start && readName(rest, start[0].length)
    if (!item?.name) return []
    skills.push({ name: item.name })
    rest = rest.slice(item.end).replace(/^[ \t]+/, '')
    if (!rest) return normalizeSkills(skills)
    if (rest[0] !== '、') return []
    rest = rest.slice(1).replace(/^[ \t]+/, '')
  }
}

function parseSkillInstruction(rawText: string) {
  const text = rawText.trimEnd()
  const gap = [...text.matchAll(/\r?\n(?:[ \t]*\r?\n)+/g)].at(-1)
  const instructionText = gap ? text.slice(gap.index + gap[0].length) : text
  const skills = readSkills(instructionText)
  if (!skills.length) return { rawText, displayRawText: rawText, instructionText: '', skills }
  const displayRawText = text.slice(0, gap?.index ?? 0).replace(/[ \t]+$/, '')
  return { rawText, displayRawText, instructionText, skills }
}

export function parseClawMessageText(rawText: string, attachments: readonly unknown[] = []): ClawMessageText {
  const { displayRawText, skills } = parseSkillInstruction(rawText)
  const given = distinctAttachments(attachments.flatMap(input => normalizeClawAttachment(input) ?? []))
  const unplacedFiles = [...given]
  const segments: ClawSegment[] = []
  const addText = (text: string) => text && segments.push({ type: 'text', text })

  let rest = displayRawText
  for (let start; (start = /【(知识库|附件|文件|图片)：/.exec(rest));) {
    addText(rest.slice(0, start.index))
    rest = rest.slice(start.index)
    const marker = readName(rest, start[0].length)
    if (!marker) break
    const { name, end } = marker
    const raw = rest.slice(0, end)
    rest = rest.slice(end)
    if (!name) {
      addText(raw)
      continue
    }
    const kind = start[1] === '知识库' ? 'knowledge' : 'file'
    const at = unplacedFiles.findIndex(file => attachmentKind(file) === kind && file.name === name)
    const file = at < 0 ? normalizeClawAttachment({ name, type: kind })! : unplacedFiles.splice(at, 1)[0]
    segments.push({ type: 'attachment', kind, name, file, raw })
  }
  addText(rest)

  const placed = segments.flatMap(segment => (segment.type === 'attachment' ? segment.file : []))
  const words = segments.map(segment => (segment.type === 'text' ? segment.text : '')).join('')
  return {
    rawText,
    displayRawText,
    text: placed.length ? words.trim() : words,
    segments,
    skills,
    files: distinctAttachments([...given, ...placed]),
    unplacedFiles,
  }
}
