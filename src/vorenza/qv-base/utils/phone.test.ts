/*
 * Reads the source files under src as text and follows their imports backwards from each use of
 * `usePhoneBlank`. The pages reached this way must be exactly those that declare `phones`.
 */
import { readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, it } from 'vitest'

const texts = new Map(
  readdirSync('src', { recursive: true, encoding: 'utf8' })
    .filter(path => /(?<!\.test)\.(ts|vue)$/.test(path))
    .map(path => [path, readFileSync(`src/${path}`, 'utf8')]),
)

function importsOf(path: string, text: string) {
  // Catches static and dynamic imports in single quotes that start with "@/", "./" or "../";
  // packages are left out.
  const names = [...text.matchAll(/(?:from|import\()\s*'(@\/|\.\.?\/)([^']+)'/g)]
  // Yields paths relative to src, like the keys of `texts`: "./menus" in "a/b.ts" becomes
  // "a/menus".
  return names.map(([, start, name]) => (start === '@/' ? name : join(path, '..', start, name)))
}

it('every page with numbers that follow its rule declares one, and no other page', () => {
  const imports = [...texts].map(([path, text]) => ({ path, names: importsOf(path, text) }))
  const following = new Set([...texts.keys()].filter(path => texts.get(path)!.includes('= usePhoneBlank()')))
  // The set grows while it is walked, up to the pages.
  for (const used of following)
    for (const { path, names } of imports)
      if (names.some(name => [name, `${name}.ts`, `${name}/index.ts`].includes(used))) following.add(path)

  const pages = [...texts.keys()].filter(path => path.endsWith('.page.vue'))
  const declaring = pages.filter(path => /defineOptions\(\{ page: \{[^}]*\bphones: '/.test(texts.get(path)!))
  expect(declaring).toEqual(pages.filter(path => following.has(path)))
  expect(declaring).toContain('qvapp-vrz/qvappPage/pages/clienteleEdit/index.page.vue')
})
