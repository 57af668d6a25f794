import { createApp, h, ref } from 'vue'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { PhoneError, standIn } from '@/platform/phone'
import { movedRow, useSortable, type SortMove } from './useSortable'

/** The callbacks of the library that drags rows. */
let drag: { onStart(event: object): void; onEnd(event: object): void } | undefined
vi.mock('sortablejs', () => ({
  default: class {
    constructor(_: Element, options: typeof drag) {
      drag = options
    }
    option() {}
    destroy() {}
  },
}))

const rows = ref<string[]>([])
const moves: SortMove[] = []
const offered: string[][] = []
let choice: string | undefined
let root: HTMLElement
let close: () => void

/** The first row is fixed. */
const List = {
  setup() {
    const list = ref<HTMLElement>()
    useSortable(list, {
      key: 'here',
      handle: '.grip',
      linked: { key: 'there', text: '移走' },
      onSort(move) {
        moves.push(move)
        // A move into the linked list is recorded but leaves these rows as they are.
        if (move.to === 'here') rows.value = movedRow(rows.value, move)
      },
    })
    const grip = (row: string) => h('button', { class: 'grip', disabled: row === 'fixed' }, row)
    return () =>
      h(
        'div',
        { ref: list },
        rows.value.map(row => h('div', { key: row }, [grip(row), h('button', 'other')])),
      )
  },
}

beforeEach(() => {
  rows.value = ['fixed', 'a', 'b', 'c']
  moves.length = offered.length = 0
  drag = undefined
  const stopChoosing = standIn('dialogs', {
    async chooseAction(items: string[]) {
      offered.push(items)
      // Stands for a menu closed without a choice; useSortable catches the rejection and moves
      // nothing.
      if (choice === undefined) throw new PhoneError('cancelled', '')
      return items.indexOf(choice)
    },
  })
  root = document.body.appendChild(document.createElement('div'))
  const app = createApp(List)
  app.mount(root)
  close = () => [app.unmount(), root.remove(), stopChoosing()]
})
afterEach(() => close())

/**
 * A timer runs after the pending promise callbacks, so the sort, the render and the return of the
 * focus are done by then.
 */
const settled = () => new Promise(done => setTimeout(done))
const gripOf = (row: string) =>
  [...root.querySelectorAll<HTMLElement>('.grip')].find(({ textContent }) => textContent === row)!

it('moves a row with the arrow keys, which stay with it', async () => {
  const press = async (key: string) => {
    document.activeElement!.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true }))
    await settled()
  }
  gripOf('b').focus()
  await press('ArrowDown')
  expect(rows.value).toEqual(['fixed', 'a', 'c', 'b'])
  // Nothing lies below b at 3, so this press moves nothing. Two of the three presses up take b to
  // 1; the fixed row stops the last.
  await press('ArrowDown')
  await press('ArrowUp')
  await press('ArrowUp')
  await press('ArrowUp')
  expect(rows.value).toEqual(['fixed', 'b', 'a', 'c'])
  expect(document.activeElement).toBe(gripOf('b'))
  ;(gripOf('b').nextElementSibling as HTMLElement).focus()
  // This button lies outside the handle, so no row is found for it and the count stays at 3.
  await press('ArrowDown')
  expect(moves).toHaveLength(3)
})

it('offers the moves that a tapped row can make', async () => {
  const tap = async (row: string, chosen?: string) => {
    choice = chosen
    gripOf(row).click()
    await settled()
  }
  await tap('a')
  expect(moves).toEqual([])
  // b goes from 2 to 1 and c stays last at 3, so the next menu offers c no move onwards.
  await tap('b', '前移')
  await tap('c', '移走')
  expect(offered).toEqual([
    ['后移', '移走'],
    ['前移', '后移', '移走'],
    ['前移', '移走'],
  ])
  // Infinity means the end of the other list: the step there is Infinity, and 3 + Infinity stays
  // Infinity.
  expect(moves).toEqual([
    { from: 'here', to: 'here', oldIndex: 2, newIndex: 1 },
    { from: 'here', to: 'there', oldIndex: 3, newIndex: Infinity },
  ])
})

it('moves the row that was tapped, though the list was loaded anew meanwhile', async () => {
  const stop = standIn('dialogs', {
    async chooseAction(items: string[]) {
      // The new row shifts a from 1 to 2 while the menu is open. The place is looked up again
      // after the choice, so a goes to 3; the old index would have moved the new row.
      rows.value = ['fixed', 'new', 'a', 'b', 'c']
      await settled()
      return items.indexOf('后移')
    },
  })
  gripOf('a').click()
  await vi.waitFor(() => expect(rows.value).toEqual(['fixed', 'new', 'b', 'a', 'c']))
  stop()
})

it('drops a drag during which the list was loaded anew', async () => {
  // The library is imported on demand after the mount, so its callbacks are not there at once.
  await vi.waitFor(() => expect(drag).toBeDefined())
  const list = root.firstElementChild!
  const end = { from: list, to: list, oldDraggableIndex: 1, newDraggableIndex: 2 }
  const item = list.children[1]
  drag!.onStart({ item })
  drag!.onEnd({ ...end, item })
  expect(moves).toHaveLength(1)

  const held = list.children[1]
  drag!.onStart({ item: held })
  rows.value = ['fixed', 'b', 'c']
  await settled()
  // a has left the list: three children now stand against the four noted at the start, so the drop
  // is not reported. The removed element must not be put back either.
  drag!.onEnd({ ...end, item: held })
  expect(moves).toHaveLength(1)
  expect([...list.children].map(row => row.firstChild!.textContent)).toEqual(['fixed', 'b', 'c'])
})
