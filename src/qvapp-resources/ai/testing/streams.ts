/*
 * Replaces the global fetch in tests with event streams that stay open until the test closes or
 * breaks them. Each request is recorded with its parsed body and abort signal, and writing acts on
 * the newest one. The stub stays until the test calls vi.unstubAllGlobals.
 */
import { vi } from 'vitest'
import { batchDelay } from '@/components/ai/chat/useAnswerStream'

/**
 * The timer fires after pending promise callbacks have run. Under fake timers it waits until they
 * are advanced.
 */
export const settle = () => new Promise(done => setTimeout(done))

/** Answers every `fetch` with an event stream that the test writes. */
export function scriptedStreams() {
  const streams: { url: string; body: any; signal: AbortSignal; control: ReadableStreamDefaultController }[] =
    []
  vi.stubGlobal('fetch', async (url: string, { body, signal }: { body: string; signal: AbortSignal }) => {
    const stream = new ReadableStream({
      start(control) {
        // Like a real fetch, an abort makes the pending read fail.
        signal.addEventListener('abort', () => control.error(new Error('aborted')))
        streams.push({ url, body: JSON.parse(body), signal, control })
      },
    })
    return new Response(stream, { headers: { 'content-type': 'text/event-stream' } })
  })

  async function write(act: (control: ReadableStreamDefaultController) => void) {
    // Gives a request just started the time to reach fetch; otherwise at(-1) would find an older
    // stream or none.
    await settle()
    act(streams.at(-1)!.control)
    await settle()
    await new Promise(done => setTimeout(done, batchDelay))
    await settle()
  }
  const encode = (data: unknown, event = 'message') =>
    new TextEncoder().encode(`event: ${event}\ndata: ${JSON.stringify(data)}\n\n`)
  return {
    streams,
    send: (data: unknown, event?: string) => write(control => control.enqueue(encode(data, event))),
    /** `last` events arrive together with the end of the connection. */
    close: (...last: unknown[]) =>
      write(control => {
        for (const data of last) control.enqueue(encode(data))
        control.close()
      }),
    fail: () => write(control => control.error(new Error('broken'))),
  }
}
