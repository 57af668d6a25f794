import { logNote, reportError } from '@/platform/log'
import {
  chartFence,
  chartOpening,
  extractChartConfig,
  lastChartFence,
  lastLinkListFence,
  linkListFence,
  linkListOpening,
} from '../chartFence'
import { decodePiece, isKeepAlive, mayOpenFence, readThoughts, type StreamParseEvent } from './pieces'

export type { StreamParseEvent }

export interface StreamCallbacks {
  onStreamStart?(): void
  onNodeStatusChange?(nodeId: string, status: string): void
  /** All thoughts so far; the last one may still grow. */
  onThoughtsFound?(thoughts: string[]): void
  /** The whole text since the last chart. */
  onContentUpdate?(segment: string): void
  onInnerChainFound?(json: unknown): void
  /** A chart or link list that can't be read, as it was written. */
  onUnreadableFence?(fence: string): void
  onSpecialContentStart?(kind: 'echarts'): void
  onChartReady?(option: object): void
  onSpecialContentEnd?(): void
  onStreamEnd?(content: unknown): void
}

/** Reads an assistant's answer while it grows. The result doesn't depend on where the pieces are cut. */
export class StreamParser {
  private callbacks: StreamCallbacks
  private streamStarted = false
  private currentNode?: { id: string; type?: string; title?: string }
  private phase: 'thoughts' | 'text' | 'chart' | 'linkList' = 'thoughts'
  /** The released text of the current segment. */
  private buffer = ''
  /** Text that is not released yet: thoughts, an open fence, or what may begin one. */
  private held = ''

  constructor(options: { callbacks?: StreamCallbacks } = {}) {
    this.callbacks = options.callbacks ?? {}
  }

  reset() {
    this.streamStarted = false
    this.currentNode = undefined
    this.phase = 'thoughts'
    this.buffer = this.held = ''
  }

  parse(piece: unknown) {
    if (isKeepAlive(piece)) return
    try {
      if (!this.streamStarted) {
        this.streamStarted = true
        this.callbacks.onStreamStart?.()
      }
      const event = decodePiece(piece)
      if (event) this.dispatch(event)
    } catch (error) {
      reportError('stream piece', error)
    }
  }

  /** Hands out what is still held back: no more text comes. */
  finish() {
    if (this.phase === 'chart') this.readChart(lastChartFence)
    else if (this.phase === 'linkList') this.readLinkList(lastLinkListFence)
    if (this.phase === 'text') this.release(this.held.length)
  }

  private dispatch({ type, data }: StreamParseEvent) {
    if (type === 'node_started') {
      this.currentNode = { id: data.nodeId, type: data.nodeType, title: data.title }
      this.callbacks.onNodeStatusChange?.(data.nodeId, 'started')
    } else if (type === 'node_finished' && this.currentNode && this.currentNode.id === data.nodeId) {
      this.currentNode = undefined
      this.callbacks.onNodeStatusChange?.(data.nodeId, data.status)
    } else if (type === 'message') {
      if (data?.content == null) return logNote('message without content', data)
      if (data.content !== '') this.take(String(data.content))
    } else if (type === 'end' && data) {
      const { content } = data
      this.finish()
      this.callbacks.onStreamEnd?.(content)
    }
  }

  private take(content: string) {
    this.held += content.replace(/\r/g, '')
    const steps = {
      thoughts: this.readThoughts,
      text: this.readText,
      chart: this.readChart,
      linkList: this.readLinkList,
    }
    // Each step leaves its phase only when that is complete; the next phase reads the rest.
    for (let before; before !== this.phase;) {
      before = this.phase
      steps[before].call(this)
    }
  }

  private readThoughts() {
    const { thoughts, rest } = readThoughts(this.held)
    if (thoughts.length) this.callbacks.onThoughtsFound?.(thoughts)
    if (rest === undefined) return
    this.held = rest
    this.phase = 'text'
  }

  private readText() {
    const chartAt = this.held.search(chartOpening)
    const listAt = this.held.indexOf(linkListOpening)
    if (listAt >= 0 && (chartAt < 0 || listAt < chartAt)) {
      this.phase = 'linkList'
      this.release(listAt)
    } else if (chartAt >= 0) {
      this.phase = 'chart'
      this.callbacks.onSpecialContentStart?.('echarts')
      this.release(chartAt)
      this.buffer = ''
    } else if (!mayOpenFence(this.held)) this.release(this.held.length)
  }

  private release(length: number) {
    if (!length) return
    this.buffer += this.held.slice(0, length)
    this.held = this.held.slice(length)
    this.callbacks.onContentUpdate?.(this.buffer)
  }

  /** Takes a fence out of the held text and hands it over, read or as it is. */
  private readFence<T>(pattern: RegExp, read: (body: string) => T, use?: (content: NonNullable<T>) => void) {
    const found = pattern.exec(this.held)
    if (!found) return
    const [fence, body] = found
    this.held = this.held.slice(fence.length)
    this.phase = 'text'
    let content: T | undefined
    try {
      content = read(body)
    } catch (error) {
      reportError('fence not read', error)
    }
    if (content) use?.(content)
    else this.callbacks.onUnreadableFence?.(fence.trim())
    return true
  }

  private readChart(pattern = chartFence) {
    if (this.readFence(pattern, extractChartConfig, this.callbacks.onChartReady))
      this.callbacks.onSpecialContentEnd?.()
  }

  private readLinkList(pattern = linkListFence) {
    this.readFence<unknown>(pattern, JSON.parse, this.callbacks.onInnerChainFound)
  }
}
