/** The list with the value added, or removed if it was there. */
export const toggled = <T>(list: readonly T[], value: T) =>
  list.includes(value) ? list.filter(other => other !== value) : [...list, value]
