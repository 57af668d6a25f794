/** The start of a recording, which the badge writes into the second piece of the file's name. */
export function startTimeOf(fileName?: string | null) {
  const stamp = fileName?.split('_')[1] ?? ''
  return stamp.length === 14 ? stamp.replace(/(.{4})(..)(..)(..)(..)(..)/, '$1-$2-$3 $4:$5:$6') : '_'
}
