/** How the built app is cut into files, so that the first page comes with little and every other page in few. */
import type { HtmlTagDescriptor, Plugin, Rolldown } from 'vite'

type Context = Parameters<Rolldown.CodeSplittingNameFunction>[1]

/** What every start asks for; without a session it leads to the login. */
const atStart = /\.start\.ts$/
/** Asked for at start too, but not in a shell: a file's modules all run once it is there, so it keeps its own. */
const simulator = /\/src\/platform\/simulator\.ts$/
/** Of libraries only the bundler knows what is used. These bits belong to what every start loads. */
const smallLibraries = new RegExp(
  [
    'icons-vue/dist/esm/(?:\\w+|icons/Icon(?:ChevronLeft|Square|SquareCheckFilled|CircleXFilled))\\.mjs',
    'vant/es/(?:loading/|utils/|locale/|composables/use-expose)',
    '@vant/use',
  ].join('|'),
)
/** A module that so large a part of the pages needs is loaded with its like. */
const muchUsed = 0.08

const isOurs = (id: string) => id.includes('/src/') && !id.includes('/node_modules/')

/** Our own modules that a module needs before it can run. */
function needsOf(root: string, context: Context): Set<string> {
  const found = new Set([root])
  for (const id of found)
    for (const next of context.getModuleInfo(id)?.importedIds ?? []) if (isOurs(next)) found.add(next)
  return found
}

function everyModule(main: string, context: Context): string[] {
  const found = new Set([main])
  for (const id of found) {
    const info = context.getModuleInfo(id)
    for (const next of [...(info?.importedIds ?? []), ...(info?.dynamicallyImportedIds ?? [])])
      found.add(next)
  }
  return [...found]
}

function plan(context: Context, main: string): Map<string, string> {
  const modules = everyModule(main, context)
  const pages = modules.filter(id => id.endsWith('.page.vue') && !id.includes('/src/dev/'))
  const uses = new Map<string, number>()
  for (const page of pages) for (const id of needsOf(page, context)) uses.set(id, (uses.get(id) ?? 0) + 1)

  const planned = new Map<string, string>()
  for (const [id, count] of uses) if (count >= Math.max(4, pages.length * muchUsed)) planned.set(id, 'common')
  for (const root of modules.filter(id => atStart.test(id)))
    for (const id of needsOf(root, context)) planned.set(id, 'first')
  for (const root of modules.filter(id => simulator.test(id)))
    for (const id of needsOf(root, context)) if (uses.has(id)) planned.set(id, 'first')
  return planned
}

/** The rest is cut by the bundler: what the same pages share lies together. */
export function chunks(main: string): Rolldown.CodeSplittingOptions {
  let planned: Map<string, string> | undefined
  const ours = (name: string, priority: number): Rolldown.CodeSplittingGroup => ({
    debugName: name,
    name(id, context) {
      planned ??= plan(context, main)
      return (smallLibraries.test(id) ? 'first' : planned.get(id)) === name ? name : null
    },
    priority,
  })
  return {
    includeDependenciesRecursively: false,
    groups: [
      { name: 'app', tags: ['$initial'], priority: 3 },
      ours('first', 2),
      ours('common', 1),
      { name: 'kit', test: /[\\/]vant[\\/]/, minShareCount: 8 },
      { name: 'vueuse', test: /[\\/]@vueuse[\\/]/ },
    ],
  }
}

const routeTable = /\/src\/platform\/pages\/table\.ts$/

/** Only a start with a session or a link needs the route table before its first page. */
const preloadScript = (file: string) => `try {
  if (/^#\\/(?!qv-base\\/pages\\/login\\/smsLogin)./.test(location.hash) || Object.keys(localStorage).some(key => key.endsWith('_HLV_TOKEN')))
    document.head.append(Object.assign(document.createElement('link'), { rel: 'preload', as: 'script', crossOrigin: '', href: './${file}' }))
} catch {}`

/** Fails a build for production that would ship the simulated phone. */
export function rejectSimulator(): Plugin {
  return {
    name: 'reject-simulator',
    apply: 'build',
    renderChunk(_, { moduleIds }) {
      if (this.environment.config.env.VITE_ENV === 'prod' && moduleIds.some(id => simulator.test(id)))
        this.error('A build with VITE_ENV=prod must not contain the simulated phone.')
    },
  }
}

/** Has the browser fetch what the start is going to ask for together with the app, not one after the other. */
export function fetchEarly(): Plugin {
  return {
    name: 'fetch-early',
    apply: 'build',
    transformIndexHtml: {
      order: 'post',
      handler(_, { bundle = {}, chunk: app }) {
        const files = new Set<string>()
        const styles = new Set<string>()
        const add = (file: string) => {
          const chunk = bundle[file]
          if (chunk?.type !== 'chunk' || files.has(file) || chunk === app || app?.imports.includes(file))
            return
          files.add(file)
          chunk.viteMetadata?.importedCss.forEach(style => styles.add(style))
          chunk.imports.forEach(add)
        }
        for (const chunk of Object.values(bundle))
          if (chunk.type === 'chunk' && chunk.moduleIds.some(id => atStart.test(id) || simulator.test(id)))
            add(chunk.fileName)
        const link = (attrs: HtmlTagDescriptor['attrs']) => ({
          tag: 'link',
          attrs,
          injectTo: 'head' as const,
        })
        const table = Object.values(bundle).find(
          chunk => chunk.type === 'chunk' && chunk.moduleIds.some(id => routeTable.test(id)),
        )
        return [
          ...(table ? [{ tag: 'script', children: preloadScript(table.fileName) }] : []),
          ...[...files].map(file => link({ rel: 'modulepreload', crossorigin: true, href: `./${file}` })),
          ...[...styles].map(file => link({ rel: 'stylesheet', crossorigin: true, href: `./${file}` })),
        ]
      },
    },
  }
}
