import type { Plugin } from 'vite'

const mark = '\0missing:'

/** In the build for tests an import that leads nowhere fails the page that has it, not all of them. */
export function keepGoing(): Plugin {
  const missing: { source: string; importer: string }[] = []
  return {
    name: 'keep-going',
    apply: (_, { command, mode }) => command === 'build' && mode === 'test',
    enforce: 'post',
    config: () => ({ build: { rolldownOptions: { shimMissingExports: true } } }),
    resolveId(source, importer) {
      const isOurs = importer?.includes('/src/') && !importer.includes('/node_modules/')
      return isOurs && /^[./]/.test(source)
        ? mark + (missing.push({ source, importer: importer! }) - 1)
        : undefined
    },
    load(id) {
      if (!id.startsWith(mark)) return undefined
      const { source, importer } = missing[Number(id.slice(mark.length))]
      const text = `There is no ${source} for ${importer.split('?')[0]}`
      this.warn(text)
      // A picture is asked for when it is drawn, and missed then.
      if (/\.(png|jpe?g|svg|webp|gif)$/.test(source)) return `export default ${JSON.stringify(source)}`
      return `throw new Error(${JSON.stringify(text)})\nexport default undefined`
    },
  }
}
