/*
 * Feeds the pieces of one streamed answer to a `StreamParser` and turns its callbacks into blocks
 * of `message.contextData`. Markdown grows in place within one block, fences and charts add blocks
 * of their own, and thoughts go to the front. The variables shared by the callbacks record which
 * block is growing and where its text begins.
 */
import { readRecord } from '@/utils/looseFields'
import { StreamParser } from '../../utils/stream-parse'
import {
  asKnownBlock,
  chartBlock,
  createMarkdownContent,
  linkListBlocks,
  type AnswerBlock,
} from '../answerBlocks'
import { calculateShowMore } from '../answerOperations'
import { videoPlaceholders } from '../videoPlaceholders'
import { elapsedText, thoughtsOf, type AssistantChatMessage } from './messages'

/** Builds the blocks of one answer from its stream. `onEnd` runs once the answer is complete. */
export function liveAnswer(message: AssistantChatMessage, onEnd: () => void) {
  const videos = videoPlaceholders()
  /** The markdown block being written, and where its text begins in the parser's segment. */
  let growing: AnswerBlock | undefined
  // If a fence ends when the segment has 120 characters, the next block takes its text from
  // `slice(120)`.
  let from = 0
  let segment = ''

  function add(block: AnswerBlock) {
    message.contextData.push(block)
    // Reads the block back from the list because a reactive message returns a proxy there. Later
    // writes to the bare object would go unnoticed by the view.
    return message.contextData.at(-1)!
  }

  function updateOrAddThoughts(lines: string[]) {
    const thoughts = lines.filter(Boolean)
    if (!thoughts.length) return
    const data = thoughtsOf(message)
    // The new lines replace the old list, they are not appended.
    if (data) return void (data.thoughts = thoughts)
    message.isThinking = true
    message.contextData.unshift({
      type: 'thoughts',
      data: { thoughts, status: 'thinking', startTime: Date.now() },
    })
  }

  /** Adds what came as a fence; the text after it begins a block of its own. */
  function addFence(...blocks: AnswerBlock[]) {
    endThinking()
    blocks.forEach(add)
    growing = undefined
    from = segment.length
  }

  function endThinking() {
    if (!message.isThinking) return
    message.isThinking = false
    const data = thoughtsOf(message)
    data.status = 'completed'
    // Even the shortest thinking counts as one second.
    data.thinkTime = elapsedText(Math.max(1000, Date.now() - data.startTime))
  }

  const parser = new StreamParser({
    callbacks: {
      onStreamStart: () => (message.sentenceId = Date.now()),
      onThoughtsFound: updateOrAddThoughts,
      onContentUpdate(text) {
        endThinking()
        segment = text
        // The text is cut anew from the whole segment on each update, so the content is replaced.
        // Blank text opens no block.
        const content = videos.detectAndReplaceVideos(text.slice(from).trim())
        if (growing) growing.data.content = content
        else if (content) growing = add(createMarkdownContent(content))
      },
      onInnerChainFound: json => addFence(...linkListBlocks(json).blocks.map(asKnownBlock)),
      onUnreadableFence: fence => addFence(createMarkdownContent(fence)),
      onSpecialContentStart: endThinking,
      // A chart leaves `from` alone; the end of the special content resets it together with the
      // segment.
      onChartReady: option => add(chartBlock(option)),
      onSpecialContentEnd() {
        growing = undefined
        from = 0
        segment = ''
      },
      onStreamEnd(content) {
        endThinking()
        Object.assign(message, {
          contextId: readRecord(content)?.contextId,
          context: message.contextData.map(({ data }) => data?.content ?? '').join('\n'),
          isStreaming: false,
          showJiaohu: true,
          isShowMore: calculateShowMore(message),
          showMoreStatus: true,
        })
        // Runs last, so the handler sees the message with all its final fields.
        onEnd()
      },
    },
  })

  return {
    message,
    parse: (piece: unknown) => parser.parse(piece),
    finish: () => parser.finish(),
    showVideos: () => videos.replaceVideoPlaceholders(message),
  }
}
