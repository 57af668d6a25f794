import type { DataCard } from '@/api/vureDir'
import { saveWithoutForm } from '@/composables/useSave'
import { onPageShow } from '@/platform/pages'
import { sameId } from '@/utils/ids'

/** Sends a board's card settings one after another, so that the newest are the ones that the server keeps. */
function cardSaves<Settings extends object>() {
  let saves: { id: unknown; settings: Settings; isOver: boolean }[] = []
  let last: Promise<unknown> = Promise.resolve()
  let edits = 0

  function inTurn<T>(id: unknown, settings: Settings, send: () => Promise<T>): Promise<T> {
    const entry = { id, settings, isOver: false }
    saves.push(entry)
    const sent = last.then(send).finally(() => (entry.isOver = true))
    last = sent.catch(() => {})
    return sent
  }
  function save<T>(id: unknown, settings: Settings, send: () => Promise<T>): Promise<T> {
    const saved = saveWithoutForm(() => inTurn(id, settings, send))
    // The board updates its card before the next save, which may send that card as a whole.
    last = saved.catch(() => {})
    return saved
  }

  /**
   * To be called before the cards are requested. A save that runs meanwhile may be missing in the response; the
   * returned function adds its settings to a card.
   */
  function begin() {
    saves = saves.filter(({ isOver }) => !isOver)
    return <Card extends Settings>(id: unknown, card: Card): Card =>
      Object.assign({}, card, ...saves.filter(one => sameId(one.id, id)).map(({ settings }) => settings))
  }

  /** Resolves when all saves are over. An editor that writes every card back has to wait for that. */
  const settled = () => last

  /** For an editor, which changes the whole board. */
  function saveBoard<T>(send: () => Promise<T>): Promise<T> {
    edits++
    return save(undefined, {} as Settings, send)
  }

  /**
   * Reloads a board whose editor was left before its save was over. Settings that are changed meanwhile are sent after
   * the reload.
   */
  function onBoardEdited(reload: () => Promise<unknown>) {
    let known = edits
    onPageShow(() => {
      if (known === edits) return
      known = edits
      void inTurn(undefined, {} as Settings, reload)
    })
  }

  return { save, begin, settled, saveBoard, onBoardEdited }
}

export const quantumCardSaves = cardSaves<{ config?: string }>()
export const dataCardSaves = cardSaves<Partial<DataCard>>()
