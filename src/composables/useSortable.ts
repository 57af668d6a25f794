import type Sortable from 'sortablejs'
import { onScopeDispose, toValue, watch, type MaybeRefOrGetter } from 'vue'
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
  /** Selector of the part of a row that starts a drag; without one a held row does. */
  handle?: string
  /** Selector of the rows that can be moved. */
  draggable?: string
  enabled?: MaybeRefOrGetter<boolean>
  onStart?(): void
  onEnd?(): void
  /** The rows still lie as before: take the move over into the data, or leave it. */
  onSort(move: SortMove): void
}

/** Lets the rows of an element be sorted by dragging. */
export function useSortable(list: MaybeRefOrGetter<HTMLElement | null | undefined>, options: SortOptions) {
  let sortable: Sortable | undefined
  const isEnabled = () => toValue(options.enabled) ?? true

  async function attach(element: HTMLElement) {
    const { default: Sorting } = await import('sortablejs')
    if (toValue(list) !== element) return
    let next: Node | null = null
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
      onStart({ item }) {
        next = item.nextSibling
        navigator.vibrate?.(10)
        options.onStart?.()
      },
      onEnd({ item, from, to, oldDraggableIndex = 0, newDraggableIndex = 0 }) {
        // Only the data moves rows, or the next render would find them in the wrong places.
        from.insertBefore(item, next)
        options.onEnd?.()
        if (from === to && oldDraggableIndex === newDraggableIndex) return
        options.onSort({
          from: from.dataset.sortKey ?? '',
          to: to.dataset.sortKey ?? '',
          oldIndex: oldDraggableIndex,
          newIndex: newDraggableIndex,
        })
      },
    })
  }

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
