/*
 * Loads an animation file, picks the player that suits its bytes, and passes settings and commands
 * on to it. `applyConfig` opens a file when its `src` changes, and otherwise updates the current
 * player. The counter `load` is shared by `open` and `clear`: a load compares it after each wait
 * and gives up when it has moved on. Results and failures go out through `tell`.
 */
import type { PagCommand, PagConfig, PagState } from './config'
import type { AnimationEvent, CreatePlayer, Player } from './players/player'

export interface PagEvents {
  ready: { src: string; durationMs: number; width: number; height: number }
  error: { code: string; message: string; src: string; platform: string }
  animation: AnimationEvent
}
type Tell = <Name extends keyof PagEvents>(name: Name, about: PagEvents[Name]) => void

async function readAsset(src: string): Promise<ArrayBuffer> {
  const response = await fetch(src)
  if (!response.ok) throw new Error(`${src}: ${response.status}`)
  return response.arrayBuffer()
}

/** A PAG file says so in its first bytes; our own animations are Lottie texts. */
async function playerFor(bytes: ArrayBuffer): Promise<CreatePlayer> {
  // Leading blanks are dropped because a JSON text may start with some. The players are imported
  // on demand, so a page fetches the library for its own kind of file.
  const start = new TextDecoder().decode(bytes.slice(0, 16)).trimStart()
  if (start.startsWith('PAG')) return (await import('./players/pag')).createPagPlayer
  if (start.startsWith('{')) return (await import('./players/lottie')).createLottiePlayer
  throw new Error('no animation file')
}

/** Plays the file of the newest configuration in an element; a load that was overtaken says nothing. */
export function createPagRenderer(element: HTMLElement, tell: Tell) {
  let config: PagConfig | undefined
  let player: Player | undefined
  let load = 0

  const fail = (code: string, error: unknown) =>
    tell('error', {
      code,
      message: error instanceof Error ? error.message : String(error),
      src: config?.src ?? '',
      platform: 'webview',
    })

  const watch = new ResizeObserver(() => player?.resize())
  watch.observe(element)

  function clear() {
    // Makes a load that is still running old, also when no new one follows.
    load++
    player?.destroy()
    player = undefined
  }

  async function open(src: string) {
    clear()
    const own = load
    const isOld = () => own !== load
    try {
      const bytes = await readAsset(src)
      if (isOld()) return
      const create = await playerFor(bytes)
      if (isOld()) return
      const made = await create(bytes, element, config!, event => tell('animation', event))
      // An overtaken player has already been built in the element, and nobody else holds it, so it
      // is destroyed here.
      if (isOld()) return made.destroy()
      player = made
      // Reads the newest settings. Those that arrived during the load found no player to apply
      // them to.
      player.apply(config!)
      if (config!.autoplay) void player.play()
      const { durationMs, width, height } = player
      tell('ready', { src, durationMs, width, height })
    } catch (error) {
      if (isOld()) return
      // Removes a player that was made but failed on its settings, before the error is told.
      clear()
      fail('E_LOAD_FAILED', error)
    }
  }

  function applyConfig(next: PagConfig) {
    // Compared before `config` is replaced, or each file would look the same as the last.
    const isSame = next.src === config?.src
    config = next
    if (!next.src) return clear()
    if (!isSame) return void open(next.src)
    try {
      player?.apply(next)
    } catch (error) {
      fail('E_INIT_FAILED', error)
    }
  }

  async function handleCommand(command: PagCommand) {
    // Goes further than the player's own `destroy`: it also overtakes a running load and stops
    // watching the size.
    if (command.type === 'destroy') {
      clear()
      watch.disconnect()
      return
    }
    try {
      // Awaited so that a rejected promise ends in the `catch` below as well.
      if (command.type === 'setProgress') await player?.setProgress(command.payload.progress)
      else if (command.type === 'setRepeatCount') player?.setRepeatCount(command.payload.count)
      else if (command.type === 'setScaleMode') player?.setScaleMode(command.payload.mode)
      else await player?.[command.type]()
    } catch (error) {
      fail('E_RENDER_FAILED', error)
    }
  }

  return {
    applyConfig,
    handleCommand,
    state: (): PagState => ({
      isPlaying: player?.isPlaying ?? false,
      progress: player?.progress ?? 0,
      durationMs: player?.durationMs ?? 0,
    }),
  }
}
