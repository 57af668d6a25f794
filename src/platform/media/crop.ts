/** How a picture lies behind the frame that cuts it: its middle's distance from the frame's, and its scale. */
export interface Placed {
  x: number
  y: number
  scale: number
}
export interface Size {
  width: number
  height: number
}

const maxZoom = 5

/** The scale at which the picture just covers the frame. */
export const coverScale = (picture: Size, frame: Size) =>
  Math.max(frame.width / picture.width, frame.height / picture.height)

/** The nearest place at which no edge of the picture shows inside the frame. */
export function keepCovered(placed: Placed, picture: Size, frame: Size): Placed {
  const least = coverScale(picture, frame)
  const scale = Math.min(Math.max(placed.scale, least), least * maxZoom)
  const hold = (at: number, room: number) => Math.min(Math.max(at, -room), room)
  return {
    scale,
    x: hold(placed.x, Math.max(0, (picture.width * scale - frame.width) / 2)),
    y: hold(placed.y, Math.max(0, (picture.height * scale - frame.height) / 2)),
  }
}

/** Zooms so that what lies under the fingers stays there. */
export function zoomAt(placed: Placed, by: number, at: { x: number; y: number }): Placed {
  return {
    scale: placed.scale * by,
    x: at.x - (at.x - placed.x) * by,
    y: at.y - (at.y - placed.y) * by,
  }
}

/** The part of the picture inside the frame, in the picture's own pixels. */
export function cutOut({ x, y, scale }: Placed, picture: Size, frame: Size) {
  const width = frame.width / scale
  const height = frame.height / scale
  return {
    left: picture.width / 2 - x / scale - width / 2,
    top: picture.height / 2 - y / scale - height / 2,
    width,
    height,
  }
}
