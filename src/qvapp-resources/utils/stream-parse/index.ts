import { chartFence, chartOpening, extractChartConfig, linkListOpening } from '../chartFence'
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
      console.error('解析错误:', error)
    }
  }

  private dispatch({ type, data }: StreamParseEvent) {
    if (type === 'node_started') {
      this.currentNode = { id: data.nodeId, type: data.nodeType, title: data.title }
      this.callbacks.onNodeStatusChange?.(data.nodeId, 'started')
    } else if (type === 'node_finished' && this.currentNode && this.currentNode.id === data.nodeId) {
      this.currentNode = undefined
      this.callbacks.onNodeStatusChange?.(data.nodeId, data.status)
    } else if (type === 'message') {
      if (data?.content == null) return console.warn('消息中没有内容:', data)
      if (data.content !== '') this.take(String(data.content))
    } else if (type === 'end') {
      const { content } = data
      if (this.phase === 'text') this.release(this.held.length)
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

  private readChart() {
    const fence = chartFence.exec(this.held)
    if (!fence) return
    this.held = this.held.slice(fence[0].length)
    this.phase = 'text'
    try {
      const option = extractChartConfig(fence[1])
      if (option) this.callbacks.onChartReady?.(option)
      else console.error('图表配置解析失败')
    } catch (error) {
      console.error('图表配置解析错误:', error)
    }
    this.callbacks.onSpecialContentEnd?.()
  }

  private readLinkList() {
    const end = this.held.indexOf('```', linkListOpening.length)
    if (end < 0) return
    const json = this.held.slice(linkListOpening.length, end)
    this.held = this.held.slice(end + 3)
    this.phase = 'text'
    try {
      const links = JSON.parse(json)
      this.callbacks.onInnerChainFound?.(links)
    } catch (error) {
      console.error('内部链接JSON解析错误:', error)
    }
  }
}
