import { readdirSync, readFileSync } from 'node:fs'
import { expect, it } from 'vitest'

/** Pages of the business card's mini program. */
const otherApps = ['pages/importFileWechat/importFileWechat']

const files = ['src', 'backend'].flatMap(root =>
  readdirSync(root, { recursive: true, encoding: 'utf8' }).map(path => `${root}/${path}`),
)
const pages = files.filter(path => path.endsWith('.page.vue')).map(path => path.slice(4, -9))
const texts = files
  .filter(path => /(?<!\.test)\.(ts|vue)$/.test(path) && !path.startsWith('src/dev/'))
  .map(path => [path, readFileSync(path, 'utf8').replace(/^import\s[^;]*?from .*$/gm, '')] as const)

const start = String.raw`/(?:pages|qvapp-[\w-]+|qv-base/pages|vorenza)/`
const constant = new RegExp(String.raw`const (\w+) =\s*['"\`](${start}[^'"\`$?]*)['"\`]`, 'g')
const constantsOf = (text: string) => [...text.matchAll(constant)].map(([, name, value]) => [name, value])
const shared = texts.flatMap(([, text]) => constantsOf(text.replace(/^(?!export ).*const .*$/gm, '')))

/** The routes in a file's texts, with "*" for what is only known at run time. */
function routesIn(text: string): { route: string; isOpened: boolean }[] {
  const constants = new Map<string, string>([...shared, ...constantsOf(text)] as [string, string][])
  const whole = text
    .replace(/\$\{(\w+)\}/g, (_, name: string) => constants.get(name) ?? '*')
    .replace(/\$\{[^{}]*\}/g, '*')
  const named = new RegExp(String.raw`(\w+\(\s*)?['"\`](${start}[\w/*-]+)`, 'g')
  return [...whole.matchAll(named)].map(([, call = '', route]) => ({
    route: route.replace(/^\/|\/$/g, ''),
    isOpened: /^(openPage|replacePage|relaunch|switchTab|pageUrl)\(/.test(call),
  }))
}

function isKnown({ route, isOpened }: { route: string; isOpened: boolean }) {
  if (pages.includes(route) || otherApps.includes(route)) return true
  if (!route.includes('*')) return !isOpened && pages.some(page => page.startsWith(`${route}/`))
  const pattern = new RegExp(`^${route.replaceAll('*', String.raw`[\w/-]+`)}$`)
  return pages.some(page => pattern.test(page))
}

it('finds a page for every route that the source names', () => {
  const named = texts.flatMap(([path, text]) => routesIn(text).map(found => ({ path, ...found })))
  expect(named).toContainEqual({
    path: 'src/qvapp-vrz/components/customerActions/customerLinks.ts',
    route: 'qvapp-vrz/qvappPage/pages/clienteleEdit/index',
    isOpened: true,
  })
  expect(named.filter(found => !isKnown(found))).toEqual([])
})
