/** The gestures of the phrase list: a swipe reveals a row's actions, holding a row drags it. */
import { useTimeoutFn } from '@vueuse/core'
import { nextTick, reactive } from 'vue'

/**
 * Both distances are in px and both times in ms. The finger has to stay within `slop` for the
 * whole `holdTime`, since `move` stops the hold timer once it goes further.
 */
const holdTime = 180
const slop = 8
const swipeDistance = 20
const rowGap = 8
const defaultRowStep = 52

type Point = { clientX: number; clientY: number }
interface Options {
  count(): number
  measureRows(): { top: number; height: number }[]
  onReorder(move: { fromIndex: number; toIndex: number }): void
}

export function usePhraseGestures({ count, measureRows, onReorder }: Options) {
  // An index of -1 means no row. `rowStep` is left out on purpose, so `reset` keeps the last
  // measured step.
  const rest = { revealed: -1, dragged: -1, target: -1, offset: 0, ignoredTap: -1, hidesActions: false }
  const state = reactive({ ...rest, rowStep: defaultRowStep })
  let touch: (Point & { row: number; isSwipe: boolean }) | undefined
  let centres: (number | undefined)[] = []
  let hasMoved = false

  const later = (work: () => unknown, ms: number) => useTimeoutFn(work, ms, { immediate: false })
  const hold = later(beginDrag, holdTime)
  const showActions = later(() => (state.hidesActions = false), 500)
  const acceptTaps = later(() => (state.ignoredTap = -1), 300)

  async function beginDrag() {
    if (!touch || touch.isSwipe) return
    const { row } = touch
    // The timer of an earlier drop would otherwise bring the actions back in the middle of this
    // drag.
    showActions.stop()
    Object.assign(state, rest, {
      dragged: row,
      target: row,
      ignoredTap: row,
      hidesActions: true,
      rowStep: defaultRowStep,
    })
    centres = []
    hasMoved = false
    await nextTick()
    // The drag may have ended, or moved on to another row, while the DOM was updating.
    if (state.dragged !== row) return
    const boxes = measureRows()
    // A row without height keeps its slot as undefined, so indexes still match the rows and `drag`
    // can skip it.
    centres = boxes.map(({ top, height }) => (height ? top + height / 2 : undefined))
    if (boxes[row]?.height) state.rowStep = boxes[row].height + rowGap
  }

  function drag(dy: number) {
    if (!hasMoved && Math.abs(dy) < slop) return
    hasMoved = true
    state.offset = dy
    const own = centres[state.dragged]
    // The target is the number of other rows whose centre lies above the dragged one. With centres
    // 26, 86 and 146, row 0 dragged by 70 reaches 96 and passes one centre, so it lands at 1.
    // Until rows are measured, the distance is divided by the step: 70 / 52 rounds to 1 as well.
    const place =
      own === undefined
        ? state.dragged + Math.round(dy / state.rowStep)
        : centres.filter((centre, row) => row !== state.dragged && centre !== undefined && centre < own + dy)
            .length
    state.target = Math.min(Math.max(place, 0), count() - 1)
  }

  function start(row: number, { clientX, clientY }: Point) {
    acceptTaps.stop()
    touch = { row, clientX, clientY, isSwipe: false }
    state.ignoredTap = -1
    hold.start()
  }

  function move({ clientX, clientY }: Point) {
    if (!touch) return
    const [dx, dy] = [clientX - touch.clientX, clientY - touch.clientY]
    if (state.dragged >= 0) return drag(dy)
    if (Math.max(Math.abs(dx), Math.abs(dy)) > slop) hold.stop()
    if (Math.abs(dy) > Math.abs(dx) || Math.abs(dx) <= swipeDistance) return
    touch.isSwipe = true
    state.revealed = dx < 0 ? touch.row : -1
  }

  function endDrag() {
    const { dragged: fromIndex, target: toIndex } = state
    // `hasMoved` decides whether the actions stay hidden. After a hold without movement they
    // return at once, after a real drag only when `showActions` fires.
    Object.assign(state, { dragged: -1, target: -1, offset: 0, hidesActions: hasMoved })
    if (!hasMoved) return
    state.ignoredTap = toIndex
    showActions.start()
    if (toIndex !== fromIndex) onReorder({ fromIndex, toIndex })
  }

  function end() {
    if (!touch) return
    hold.stop()
    if (state.dragged >= 0) endDrag()
    else if (touch.isSwipe) state.ignoredTap = touch.row
    touch = undefined
    acceptTaps.start()
  }

  function reset() {
    for (const timer of [hold, showActions, acceptTaps]) timer.stop()
    touch = undefined
    Object.assign(state, rest)
  }

  /** How far a row is drawn from its place, in px. */
  function shiftOf(row: number) {
    const { dragged, target, offset, rowStep } = state
    if (row === dragged) return offset
    // Dragging row 0 to 2 moves rows 1 and 2 up one step; dragging row 3 to 1 moves rows 1 and 2
    // down.
    if (dragged < row && row <= target) return -rowStep
    return target <= row && row < dragged ? rowStep : 0
  }

  return { state, start, move, end, reset, shiftOf }
}
