import { afterEach, describe, expect, it, vi } from 'vitest'
import { createStreamBridge, type StreamBridge } from './agent-stream-bridge-core'

afterEach(() => vi.useRealTimers())

function open(idleTimeout = 0, batchDelay = 0) {
  const fire: Record<string, (about?: unknown) => void> = {}
  const heard: string[] = []
  const received: string[] = []
  const names = ['Open', 'Chunk', 'Message', 'Error', 'Complete']
  const bridge = createStreamBridge({
    url: '/stream',
    idleTimeout,
    batchDelay,
    onMessage: ({ data }) => received.push(data),
    connect: () => Object.fromEntries(names.map(name => [`on${name}`, (hear: any) => (fire[name] = hear)])),
    onOpen: () => heard.push('open'),
    onError: ({ message }) => heard.push(message),
    onClose: ({ reason }) => heard.push(reason),
  })
  return { fire, heard, received, bridge }
}

it.each<[string, (fire: Record<string, (about?: unknown) => void>, bridge: StreamBridge) => void, string[]]>([
  ['a 204', fire => fire.Open({ statusCode: 204 }), ['open', 'normal-complete']],
  ['a 404', fire => fire.Open({ statusCode: 404 }), ['normal-complete']],
  ['an error', fire => fire.Error({ msg: '' }), ['网络异常，请稍后重试', 'error']],
  ['a stop', (_, bridge) => bridge.abort({ reason: 'manual-stop' }), ['manual-stop']],
  ['a silent abort', (_, bridge) => bridge.abort({ silent: true }), []],
])('reports the close at most once after %s', (_, act, expected) => {
  const { fire, heard, bridge } = open()
  act(fire, bridge)
  fire.Complete()
  fire.Complete()
  fire.Error({ msg: 'late' })
  expect(heard).toEqual(expected)
})

it('times out only after a full silence', () => {
  vi.useFakeTimers()
  const { fire, heard } = open(30_000)
  for (let count = 0; count < 5; count++) {
    fire.Message({})
    vi.advanceTimersByTime(29_000)
  }
  expect(heard).toEqual([])
  vi.advanceTimersByTime(1000)
  expect(heard).toEqual(['流连接长时间未返回数据，请重试', 'error'])
})

it('reports a missing connector and closes', () => {
  const onClose = vi.fn()
  createStreamBridge({ url: '/stream', onClose }).abort()
  expect(onClose.mock.calls).toMatchObject([[{ reason: 'error', error: { message: '缺少流连接器' } }]])
})

describe('batched messages', () => {
  function openBatched() {
    vi.useFakeTimers()
    const opened = open(0, 100)
    for (const data of ['a', 'b', 'c']) opened.fire.Message({ data })
    return opened
  }

  it('delivers the first at once and the following ones together', () => {
    const { received } = openBatched()
    expect(received).toEqual(['a'])
    vi.advanceTimersByTime(100)
    expect(received).toEqual(['a', 'b', 'c'])
  })

  it.each(['Error', 'Complete'])('delivers waiting messages on %s', name => {
    const { fire, received } = openBatched()
    fire[name]()
    expect(received).toEqual(['a', 'b', 'c'])
  })

  it('drops waiting messages after a silent abort', () => {
    const { bridge, received } = openBatched()
    bridge.abort({ silent: true })
    vi.runAllTimers()
    expect(received).toEqual(['a'])
  })
})
