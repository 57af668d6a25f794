// @vitest-environment node
import { expect, it, vi } from 'vitest'
import { eventStream, joinRun, pace, runIsActive, stopRun } from './streams'

// Typed pieces still wait for a timer, but without the usual pause.
pace.piece = 0
const joined = (name: string, last?: string) =>
  joinRun(name, new Request('http://localhost/', { headers: last ? { 'last-event-id': last } : {} }))!
const ids = (text: string) => [...text.matchAll(/^id: (.*)$/gm)].map(match => match[1])

it('keeps a named run going when the page leaves, and joins it with the last event it had', async () => {
  let go = () => {}
  const gate = new Promise<void>(resolve => (go = resolve))
  const first = eventStream(
    async ({ send, type }) => {
      // Pieces hold up to four characters, so these five make events 1 and 2. The gate then holds
      // the run until the page has left.
      await type('采光很好，', content => send({ event: 'message', data: { content } }))
      await gate
      send({ event: 'message', data: '第二段\n第二行' })
      send({ event: 'end', data: {} })
    },
    { run: 'a' },
  )
  const reader = first.body!.getReader()
  let heard = ''
  // One read may bring only part of what was sent, so reading goes on until both ids are there.
  while (ids(heard).length < 2) heard += new TextDecoder().decode((await reader.read()).value)
  expect(heard).toMatch(/^event: message\nid: 1\ndata: {"content":"采光很好"}\n\n/)
  await reader.cancel()
  // Joins while the run is still held: event 2 is repeated from the kept ones, and 3 and 4 arrive
  // live after `go`.
  const late = joined('a', '2').text()
  go()
  expect(await late).toBe(
    'event: message\nid: 2\ndata: {"content":"，"}\n\nevent: message\nid: 3\ndata: 第二段\ndata: 第二行\n\nevent: end\nid: 4\ndata: {}\n\n',
  )
  expect(ids(await joined('a').text())).toEqual(['1', '2', '3', '4'])
  expect(joinRun('nobody', new Request('http://localhost/'))).toBeUndefined()
})

it('stops writing when the page of an unnamed stream leaves, and when a run is cancelled', async () => {
  const stopped = vi.fn()
  // The loop has no end of its own; only `wait`, which rejects once the signal is aborted, breaks
  // it.
  const endless = async ({ send, wait, signal }: Parameters<Parameters<typeof eventStream>[0]>[0]) => {
    signal.addEventListener('abort', stopped)
    for (;;) {
      send({ data: 1 })
      await wait(1)
    }
  }
  await eventStream(endless).body!.cancel()
  expect(stopped).toHaveBeenCalledTimes(1)
  const run = eventStream(endless, { run: 'b' }).text()
  expect(runIsActive('b')).toBe(true)
  expect(stopRun('b', { event: 'run.cancelled', data: {} })).toBe(true)
  expect(await run).toMatch(/event: run\.cancelled\nid: \d+\ndata: \{\}\n\n$/)
  // The second abort came from `stopRun`, and stopping an ended run again gives false.
  expect([stopped.mock.calls.length, runIsActive('b'), stopRun('b')]).toEqual([2, false, false])
})
