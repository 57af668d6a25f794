/*
 * Gathers the package folders of the modules in the build's chunks and emits their notices as one
 * text file. Worker bundles and the app's bundle add to the same set, which is read once the app's
 * modules are in it.
 */
import { readdirSync, readFileSync } from 'node:fs'
import type { Plugin, UserConfig } from 'vite'

const folderOf = (id: string) => /^(.*\/node_modules\/(?:@[^/]+\/)?[^/]+)\//.exec(id)?.[1]

function notice(folder: string) {
  const { name, version, license = '' } = JSON.parse(readFileSync(`${folder}/package.json`, 'utf8'))
  const texts = readdirSync(folder)
    .filter(file => /^(?:licen[cs]e|copying|notice)(?:[.-]|$)/i.test(file))
    .map(file => readFileSync(`${folder}/${file}`, 'utf8').trim())
  return [`${name} ${version} ${license}`.trim(), ...texts].join('\n\n')
}

/** Writes the licence notices of the libraries that are really in the build to licences.txt. */
export function licences(): Plugin {
  const folders = new Set<string>()
  const collect: Plugin['generateBundle'] = (_, bundle) => {
    for (const file of Object.values(bundle))
      for (const id of file.type === 'chunk' ? file.moduleIds : []) {
        const folder = folderOf(id)
        if (folder) folders.add(folder)
      }
  }
  // A worker is a bundle of its own, finished before the app's.
  const config: UserConfig = {
    worker: { plugins: () => [{ name: 'worker-licences', generateBundle: collect }] },
  }
  return {
    name: 'licences',
    apply: 'build',
    config: () => config,
    generateBundle(...given) {
      collect.apply(this, given)
      // Sorting makes the text independent of the order of chunks.
      const source = [...folders]
        .sort()
        .map(notice)
        .join(`\n\n${'-'.repeat(72)}\n\n`)
      this.emitFile({ type: 'asset', fileName: 'licences.txt', source: `${source}\n` })
    },
  }
}
