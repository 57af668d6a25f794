/*
 * Turns the turns kept by the server into chat messages and then fills in what needs the whole
 * list. The history builds its messages one by one with storedMessage, joins them oldest first,
 * labels the pauses and finally starts idsImg without waiting for it. A live answer takes only
 * that last step. idsImg changes the blocks of the given messages in place, so they can be on
 * screen before their pictures are known.
 */
import type { AssistantTurn } from '@/api/aiAgentApi'
import { listOf } from '@/qv-base/http/dataOf'
import { isRecord, readRecord } from '@/utils/looseFields'
import {
  applyPictureUrls,
  asKnownBlock,
  createMarkdownContent,
  markdownBlocksOf,
  MarkdownBlockParser,
  resolvePictureUrls,
  type AnswerBlock,
} from '../answerBlocks'
import { createMessage, type AssistantChatMessage, type VisitSummary } from './messages'

/**
 * Five minutes in milliseconds; a gap of exactly 300,000 gets no label yet.
 */
const labelGap = 300_000

async function parseSSEMessage(items: AnswerBlock[], parser: MarkdownBlockParser) {
  const blocks: AnswerBlock[] = []
  // The parser is awaited item by item, so blocks keep the stored order even when one "sse" item
  // yields several.
  for (const item of items.filter(Boolean))
    blocks.push(...(item.type === 'sse' ? await parser.parse(item.data?.content) : [item]))
  return blocks.map(asKnownBlock)
}

const visitText = ({ summary, details }: VisitSummary) =>
  [summary, ...listOf(details).map(detail => detail.description)].filter(Boolean).join('\n')

export async function storedMessage(turn: AssistantTurn, parser: MarkdownBlockParser) {
  const text = typeof turn.context === 'string' ? turn.context : ''
  const stamp = { sentenceId: turn.lastTime, time: Number(turn.lastTime) }
  if (turn.role === 'user') return createMessage(1, text, stamp)
  // A missing vote becomes null, because an answer without the member can't be rated.
  const message = createMessage(2, text, { ...stamp, contextId: turn.contextId, feedback: turn.up ?? null })
  const visit = readRecord(turn.context)
  if (visit)
    Object.assign(message, {
      type: 'visit',
      message: { ...visit, details: listOf(visit.details) },
      contextData: [createMarkdownContent(visitText(visit))],
    })
  // Stored blocks win over the text or visit block made above; an empty list leaves that block in
  // place.
  if (turn.contextData?.length) message.contextData = await parseSSEMessage(turn.contextData, parser)
  return message
}

export function addTimeLabels(messages: AssistantChatMessage[]) {
  // Labels are only added, so the history can run this again after putting older messages in
  // front.
  messages.forEach((message, index) => {
    if (index && message.time - messages[index - 1].time > labelGap) message.showsTime = true
  })
}

const idsOf = (list: unknown): string[] => (Array.isArray(list) ? list.filter(Boolean).map(String) : [])

/** Resolves the pictures and customer avatars of all messages with one lookup per file service. */
export async function idsImg(messages: AssistantChatMessage[]) {
  const blocks = messages.flatMap(message => message.contextData)
  const texts = markdownBlocksOf(blocks).map(({ data }) => data)
  // A customer list without a single avatar is left untouched.
  const customers = blocks
    .filter(({ type, subType, data }) => type === 'list' && subType === 'customer' && Array.isArray(data))
    .flatMap(({ data }) => (data.some((item: any) => item?.avatar) ? data.filter(isRecord) : []))
  const avatars = idsOf(customers.map(({ avatar }) => avatar))
  const pictures = await resolvePictureUrls({
    hlv_pictures: [...new Set([...texts.flatMap(data => idsOf(data.hlv_pictures)), ...avatars])],
    resource_pictures: [...new Set(texts.flatMap(data => idsOf(data.resource_pictures)))],
  })
  for (const data of texts) {
    const own = [...idsOf(data.hlv_pictures), ...idsOf(data.resource_pictures)]
    if (!own.length) continue
    data.picInfoList = pictures.filter(({ id }) => own.includes(String(id)))
    data.pictures = data.picInfoList.map(({ url }: { url: string }) => url)
    data.content = applyPictureUrls(String(data.content ?? ''), data.picInfoList)
  }
  // The URL overwrites the id, and an unresolved id becomes blank, so a second pass would look up
  // the URL as an id.
  for (const item of customers)
    item.avatar = pictures.find(({ id }) => String(id) === String(item.avatar))?.url ?? ''
  for (const message of messages)
    message.isShowMore ||= markdownBlocksOf(message.contextData).some(({ data }) => data.pictures?.length)
}
