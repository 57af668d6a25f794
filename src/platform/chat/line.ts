import { onAppShow } from '../app'
import { onNetworkChange } from '../system'
import { chatSocket, type Asked, type ChatAnswer, type Told } from './records'

const patience = 10_000
const longestPause = 20_000
/** The network may forget an idle line, and tells neither side. */
const longestSilence = 60_000
const noAnswer = (): ChatAnswer => ({ code: -1, msg: '网络错误', data: {} })

interface Waiting {
  asked: Asked
  isSent?: boolean
  settle(answer: ChatAnswer): void
}

function ask(socket: WebSocket, question: Waiting) {
  // The service may have made the group before the line broke.
  if (question.isSent && question.asked.call === 'createGroup') return question.settle(noAnswer())
  question.isSent = true
  socket.send(JSON.stringify(question.asked))
}

/** Renews the current line if it has long been idle. */
let renewIdleLine = () => {}
onAppShow(() => renewIdleLine())

/** The socket to the chat service: it comes back by itself, and a question waits a while for it. */
export function openLine(
  { server, credential }: { server: string; credential: string },
  hear: (told: Exclude<Told, { id: number }>) => void,
) {
  const waiting = new Map<number, Waiting>()
  /** Questions that were given up, but whose answer still tells something. They aren't asked again. */
  const late = new Map<number, (answer: ChatAnswer) => void>()
  let socket: WebSocket | undefined
  let retry: ReturnType<typeof setTimeout> | undefined
  let pause = 1000
  let asked = 0
  let over = false
  /** When the current line began or last brought something. */
  let heard = 0
  let hasAnswered = false
  let ready = () => {}
  const opened = new Promise<void>(resolve => (ready = resolve))
  /** A slow network may need a minute for a voice message, and everything behind it waits as long. */
  let busyUntil = 0
  const busyFor = () => Math.max(0, busyUntil - Date.now())

  /** Replaces `old`, by which answers still come in until the new line is open. */
  function connect(old?: WebSocket) {
    clearTimeout(retry)
    if (over || socket !== old) return
    heard = Date.now()
    hasAnswered = false
    const url = new URL(server + chatSocket)
    url.protocol = url.protocol.replace('http', 'ws')
    url.searchParams.set('token', credential)
    const mine = (socket = new WebSocket(url))
    // The browser opens one connection at a time, so one that hangs would hold up all later ones.
    setTimeout(() => mine.readyState === WebSocket.CONNECTING && mine.close(), longestPause)
    mine.onopen = () => {
      old?.close()
      old = undefined
      pause = 1000
      for (const question of waiting.values()) ask(mine, question)
      hear({ event: 'NET_STATE_CHANGE', data: { state: 'connected' } })
      ready()
    }
    mine.onmessage = ({ data }) => {
      heard = Date.now()
      hasAnswered = true
      const told = JSON.parse(data) as Told
      if (!('id' in told)) return hear(told)
      waiting.get(told.id)?.settle(told.answer)
      if (!waiting.size) busyUntil = 0
      late.get(told.id)?.(told.answer)
      late.delete(told.id)
    }
    mine.onclose = () => {
      old?.close()
      if (socket !== mine) return
      socket = undefined
      if (over) return
      hear({ event: 'NET_STATE_CHANGE', data: { state: 'disconnected' } })
      retry = setTimeout(connect, pause)
      pause = Math.min(pause * 2, longestPause)
    }
  }

  function drop() {
    const mine = socket
    socket = undefined
    clearTimeout(retry)
    mine?.close()
  }

  const forget = onNetworkChange(({ connected }) => {
    if (connected) return connect()
    if (socket) hear({ event: 'NET_STATE_CHANGE', data: { state: 'disconnected' } })
    drop()
  })
  connect()
  renewIdleLine = () => {
    if (socket && !busyFor() && Date.now() - heard > longestSilence) connect(socket)
  }

  return {
    /** Open, or late: then it goes on trying. */
    opened: Promise.race([opened, new Promise<void>(resolve => setTimeout(resolve, 3000))]),
    /** `onLate` hears an answer that comes after the question has failed. */
    ask<T>(
      call: string,
      about: object = {},
      onLate?: (answer: ChatAnswer<T>) => void,
    ): Promise<ChatAnswer<T>> {
      if (over) return Promise.resolve(noAnswer())
      const id = ++asked
      return new Promise(resolve => {
        const settle = (answer: ChatAnswer) => {
          clearTimeout(timer)
          waiting.delete(id)
          resolve(answer)
        }
        const seconds = Math.trunc(JSON.stringify(about).length / 8000)
        // Otherwise a dead line is noticed only after all that time.
        if (seconds) renewIdleLine()
        const before = heard
        busyUntil = Date.now() + busyFor() + seconds * 1000
        const timer = setTimeout(() => {
          if (onLate) late.set(id, onLate)
          settle(noAnswer())
          setTimeout(() => {
            // Where not even a new line is answered, another one wouldn't help.
            if (socket && hasAnswered && heard === before && !busyFor()) connect(socket)
          }, patience)
        }, patience + busyFor())
        const question: Waiting = { asked: { id, call, with: about }, settle }
        waiting.set(id, question)
        if (socket?.readyState === WebSocket.OPEN) ask(socket, question)
      })
    },
    close() {
      over = true
      forget()
      drop()
      for (const { settle } of [...waiting.values()]) settle(noAnswer())
    },
  }
}
