import { readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import type { Plugin } from 'vite'

/** The start page's title and the icon on the home screen carry the edition's name. */
export function appName(): Plugin {
  let name = ''
  const rename = (text: string) => (name ? text.replaceAll('案场工作台', () => name) : text)
  return {
    name: 'app-name',
    configResolved: ({ env }) => void (name = env.VITE_APP_NAME),
    transformIndexHtml: rename,
    writeBundle({ dir }) {
      if (!name) return
      const manifest = join(dir!, 'manifest.json')
      writeFileSync(manifest, rename(readFileSync(manifest, 'utf8')))
    },
  }
}
