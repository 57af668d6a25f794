import { useEventListener } from '@vueuse/core'
import type Sortable from 'sortablejs'
import { nextTick, onScopeDispose, toValue, watch, type MaybeRefOrGetter } from 'vue'
import { chooseAction } from '@/platform/dialogs'
import './useSortable.css'

export interface SortMove {
  /** The lists' keys; two different ones when the row went into the linked list. */
  from: string
  to: string
  oldIndex: number
  newIndex: number
}

export interface SortOptions {
  /** Names this list in the report. */
  key?: string
  /** Lists of the same group take each other's rows. */
  group?: string
  /** Selector of the button in each row that starts a drag; without one a held row does. A disabled button fixes its row. */
  handle?: string
  /** For grids: the other list of the group, and what the menu calls a move to its end. */
  linked?: { key: string; text: string }
  /** Selector of the rows that can be moved. */
  draggable?: string
  enabled?: MaybeRefOrGetter<boolean>
  onStart?(): void
  onEnd?(): void
  /** The rows still lie as before: take the move over into the data, or leave it. */
  onSort(move: SortMove): void
}

/** px from an edge. A finger on the middle of the outermost row is further away, so the row can be dropped there. */
const scrollZone = 20
const steps: Record<string, number> = { ArrowUp: -1, ArrowLeft: -1, ArrowDown: 1, ArrowRight: 1 }

/**
 * Lets the rows of an element be sorted by dragging. For people who can't drag, the arrow keys move a row too,
 * and a tap on its handle opens a menu of moves.
 */
export function useSortable(list: MaybeRefOrGetter<HTMLElement | null | undefined>, options: SortOptions) {
  let sortable: Sortable | undefined
  const isEnabled = () => toValue(options.enabled) ?? true
  let startY = 0

  async function attach(element: HTMLElement) {
    const { default: Sorting } = await import('sortablejs')
    if (toValue(list) !== element) return
    let next: Node | null = null
    let rows: Element[] = []
    element.dataset.sortKey = options.key ?? ''
    // A sheet does not follow a finger that drags a row.
    element.dataset.ownTouch = options.handle ?? ''
    sortable = new Sorting(element, {
      animation: 160,
      // An option that is there but empty would count.
      ...(options.group && { group: options.group }),
      ...(options.handle && { handle: options.handle }),
      ...(options.draggable && { draggable: options.draggable }),
      disabled: !isEnabled(),
      delay: options.handle ? 0 : 250,
      delayOnTouchOnly: true,
      touchStartThreshold: 5,
      forceFallback: true,
      fallbackOnBody: true,
      ghostClass: 'sort-place',
      // Otherwise the list stops scrolling whenever the finger passes one of its rows.
      forceAutoScrollFallback: true,
      scrollSensitivity: scrollZone,
      onStart({ item }) {
        next = item.nextSibling
        rows = [...element.children]
        navigator.vibrate?.(10)
        options.onStart?.()
      },
      onEnd({ item, from, to, oldDraggableIndex = 0, newDraggableIndex = 0 }) {
        // Only the data moves rows, or the next render would find them in the wrong places.
        if (item.isConnected) from.insertBefore(item, next?.parentNode === from ? next : null)
        options.onEnd?.()
        if (from === to && oldDraggableIndex === newDraggableIndex) return
        // The list was loaded anew during the drag: the places mean other rows now.
        if (rows.length !== from.children.length || rows.some((row, at) => row !== from.children[at])) return
        options.onSort({
          from: from.dataset.sortKey ?? '',
          to: to.dataset.sortKey ?? '',
          oldIndex: oldDraggableIndex,
          newIndex: newDraggableIndex,
        })
      },
    })
  }

  useEventListener(
    () => toValue(list),
    'pointerdown',
    ({ clientY }) => void (startY = clientY),
  )
  // The bars of a page cover its edges. A row from there doesn't scroll the page while it moves towards the middle.
  useEventListener(
    document,
    'pointermove',
    ({ clientY }) => {
      const frame = toValue(list)?.closest('[role=dialog], .page')
      if (!frame?.matches('.page')) return
      const isUpperHalf = clientY < innerHeight / 2
      const bar = frame.querySelector<HTMLElement>(isUpperHalf ? '.page-top' : '.page-foot')
      const isTowardsEdge = isUpperHalf === clientY < startY
      sortable?.option('scrollSensitivity', isTowardsEdge ? scrollZone + (bar?.offsetHeight ?? 0) : 0)
    },
    { capture: true, passive: true },
  )

  /** The row that an event's target can move, with the places that it can take. */
  function placeOf({ target }: Event) {
    const { draggable = '*', handle } = options
    const grip = (target as Element).closest<HTMLElement>(handle ?? draggable)
    const rows = [...toValue(list)!.children].filter(row => row.matches(draggable))
    const index = rows.findIndex(row => row.contains(grip))
    if (!grip || index < 0 || !isEnabled()) return
    const isFree = (at: number) => !!rows[at] && !(handle && rows[at].querySelector(`${handle}:disabled`))
    return { grip, index, isFree }
  }

  async function moveRow(grip: HTMLElement, oldIndex: number, newIndex: number, to = options.key) {
    const from = options.key ?? ''
    options.onSort({ from, to: to ?? '', oldIndex, newIndex })
    // An element that changes its place loses the focus.
    await nextTick()
    const moved = grip.isConnected ? grip : toValue(list)?.children[newIndex]
    ;(moved as HTMLElement | undefined)?.focus()
  }

  useEventListener(
    () => toValue(list),
    'keydown',
    event => {
      const place = event.key in steps && placeOf(event)
      if (!place) return
      event.preventDefault()
      const next = place.index + steps[event.key]
      if (place.isFree(next)) void moveRow(place.grip, place.index, next)
    },
  )
  useEventListener(
    () => toValue(list),
    'click',
    async event => {
      const place = options.handle && placeOf(event)
      if (!place) return
      const { index, isFree } = place
      const { linked } = options
      const [back, forth] = linked ? ['前移', '后移'] : ['上移', '下移']
      const moves = [
        ...(isFree(index - 1) ? [{ text: back, step: -1 }] : []),
        ...(isFree(index + 1) ? [{ text: forth, step: 1 }] : []),
        ...(linked ? [{ text: linked.text, step: Infinity, key: linked.key }] : []),
      ]
      if (!moves.length) return
      const move = moves[await chooseAction(moves.map(({ text }) => text)).catch(() => -1)]
      // The list may have been loaded anew while the menu was open.
      const now = move && placeOf(event)
      if (now && (move.key || now.isFree(now.index + move.step)))
        void moveRow(now.grip, now.index, now.index + move.step, move.key)
    },
  )

  function detach() {
    sortable?.destroy()
    sortable = undefined
  }

  watch(
    () => toValue(list),
    element => {
      detach()
      if (element) void attach(element)
    },
    { immediate: true, flush: 'post' },
  )
  watch(isEnabled, enabled => sortable?.option('disabled', !enabled))
  onScopeDispose(detach)
}

/** The list with one row moved; the given list stays as it is. */
export function movedRow<T>(
  list: readonly T[],
  { oldIndex, newIndex }: Pick<SortMove, 'oldIndex' | 'newIndex'>,
): T[] {
  const rows = [...list]
  rows.splice(newIndex, 0, ...rows.splice(oldIndex, 1))
  return rows
}
