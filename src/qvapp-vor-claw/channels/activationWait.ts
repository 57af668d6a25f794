/*
 * Polls a channel's status until it is ready or the wait of 120 seconds is over, and writes the
 * progress into the caller's state object. A start renews the deadline and runs a check, which
 * plans the next one 4 seconds after its own answer.
 */
import { fetchChannelStatus } from './channelApi'
import { channelStateOf, type ChannelStatuses } from './clawChannels'

const longestWait = 120_000
const pause = 4000

interface ActivationState {
  channelType: string
  channelStatuses: ChannelStatuses
  activationReady: boolean
  activationPolling: boolean
  activationChecking: boolean
}

/** Waits for the first message that the user sends to the bot. Only one check is in flight at a time. */
export function createActivationWait(state: ActivationState) {
  let timer: ReturnType<typeof setTimeout> | undefined
  let deadline = 0
  let inFlight: object | undefined
  let userCheckPending = false

  function stop() {
    clearTimeout(timer)
    inFlight = undefined
    userCheckPending = state.activationPolling = state.activationChecking = false
  }

  async function check(byUser: boolean) {
    // A user's request during a running check is remembered and runs right after that answer,
    // unless the channel is ready by then.
    if (inFlight) return void (userCheckPending ||= byUser)
    const own = (inFlight = {})
    state.activationChecking = byUser
    const status = await fetchChannelStatus(state.channelType)
    // stop clears inFlight and a later check stores a new object, so an answer that arrives after
    // stop is dropped here.
    if (own !== inFlight) return
    inFlight = undefined
    state.activationChecking = false
    if (status) state.channelStatuses[state.channelType] = status

    if (channelStateOf(status) === 'ready') {
      state.activationReady = true
      stop()
    } else if (userCheckPending) {
      userCheckPending = false
      void check(true)
    } else if (Date.now() >= deadline) stop()
    else timer = setTimeout(() => void check(false), pause)
  }

  function start(byUser = false) {
    clearTimeout(timer)
    deadline = Date.now() + longestWait
    state.activationPolling = true
    void check(byUser)
  }

  return { start, stop }
}
