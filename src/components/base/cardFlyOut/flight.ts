export type Direction = 'left' | 'right' | 'up' | 'down'
export interface Offset {
  x: number
  y: number
}
interface Room {
  width: number
  height: number
}

export const isHorizontal = ({ x, y }: Offset) => Math.abs(x) > Math.abs(y)

/** Where a drag that ends here sends its card; nothing: back to its place. */
export function directionOf(drag: Offset, room: Room, rate: number): Direction | undefined {
  if (isHorizontal(drag)) {
    if (Math.abs(drag.x) <= rate * room.width) return undefined
    return drag.x > 0 ? 'right' : 'left'
  }
  if (Math.abs(drag.y) <= rate * room.height) return undefined
  return drag.y > 0 ? 'down' : 'up'
}

/** Beyond the window, along the line of the drag. */
export function landingOf(direction: Direction, { x: dx, y: dy }: Offset, room: Room): Offset {
  const along = (way: number, drag: number, across: number) =>
    Math.abs(drag) > 0.01 ? (way * across) / drag : across
  if (direction === 'left' || direction === 'right') {
    const x = 1.2 * room.width * (direction === 'right' ? 1 : -1)
    return { x, y: along(x, dx, dy) }
  }
  const y = 1.2 * room.height * (direction === 'down' ? 1 : -1)
  return { x: along(y, dy, dx), y }
}
