import type { Plugin } from 'vite'

/** Without hot reload Vite never re-evaluates `import.meta.glob`, so a new page would need a restart. */
export function refreshGlobs(): Plugin {
  const importers = new Set<string>()
  return {
    name: 'refresh-globs',
    apply: ({ server }, { command }) => command === 'serve' && server?.hmr === false,
    enforce: 'pre',
    transform(code, id) {
      if (code.includes('import.meta.glob')) importers.add(id.split('?')[0])
    },
    configureServer({ watcher, environments }) {
      const refresh = () => importers.forEach(file => environments.client.moduleGraph.onFileChange(file))
      watcher.on('add', refresh).on('unlink', refresh)
    },
  }
}
