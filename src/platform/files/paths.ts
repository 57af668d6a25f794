const isControl = (character: string) => character < ' ' || character === '\x7f'
const withoutControls = (text: string) => [...text].filter(character => !isControl(character)).join('')

/** Names come from servers and other people: no folders, no control characters, never empty. */
export function cleanName(name: string) {
  const last = withoutControls(name).split(/[/\\]/).at(-1)!.trim()
  return /^\.*$/.test(last) ? 'file' : last
}

/** "_doc//a/../b.pdf" → "_doc/a/b.pdf": no path leaves the folder that it names. */
export function cleanPath(path: string) {
  return withoutControls(path)
    .split('/')
    .filter(part => !/^\.{0,2}$/.test(part.trim()))
    .join('/')
}

export const nameOf = (path: string) => path.slice(path.lastIndexOf('/') + 1)

let made = 0
/** A path that no other file has: pickers may bring two files of one name. */
export const freshPath = (folder: string, name: string) => {
  made += 1
  return `${folder}/${Date.now().toString(36)}${made.toString(36)}/${cleanName(name)}`
}
