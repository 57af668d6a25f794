/**
 * Imports point to the same layer or a lower one: shared code never knows the features that use it.
 * A feature may import another feature, but two features never import each other.
 */
import { existsSync, readdirSync, readFileSync } from 'node:fs'
import { dirname, join, relative, resolve } from 'node:path'

const layers = [
  ['platform'],
  ['config', 'utils', 'constants', 'static'],
  ['qv-base'],
  ['api', 'stores', 'composables', 'services'],
  ['components'],
]
const featureLayer = layers.length
export const src = resolve(import.meta.dirname, '..', 'src')

function layerOf(path) {
  const [folder, next] = path.split('/')
  if (folder === 'qv-base' && next === 'pages') return featureLayer
  const layer = layers.findIndex(names => names.includes(folder))
  return layer < 0 ? featureLayer : layer
}

/** The feature of a path below src: `pages/<name>`, `qv-base/pages` or a top-level folder; '' for shared code. */
function featureOf(path) {
  const [folder, next] = path.split('/')
  if (!next || layerOf(path) !== featureLayer) return ''
  return folder === 'pages' || folder === 'qv-base' ? `${folder}/${next}` : folder
}

const belowSrc = path => relative(src, path).replaceAll('\\', '/')
const isTest = file => /\.test\.ts$|\/testing\//.test(file)

/** The imported path below src; '' for a package. */
export function targetOf(source, importer) {
  if (source.startsWith('@/')) return source.slice(2)
  return source.startsWith('.') ? belowSrc(resolve(dirname(importer), source)) : ''
}

const importPattern = /^(?!\s*(?:\*|\/\/)).*?\b(?:from|import)\s*\(?'([^']+)'/gm
const scans = new Map()
/** An editor's linter runs for hours, so scans expire. */
const scanLifetime = 10_000

/** Maps each feature that `feature` imports to one of the importing files. */
function importsOf(feature) {
  const cached = scans.get(feature)
  if (cached && Date.now() - cached.time < scanLifetime) return cached.imports
  const imports = new Map()
  const folder = join(src, feature)
  const names = existsSync(folder) ? readdirSync(folder, { recursive: true }) : []
  for (const path of names.map(name => join(folder, name))) {
    if (!/\.(ts|vue)$/.test(path) || isTest(belowSrc(path))) continue
    for (const [, source] of readFileSync(path, 'utf8').matchAll(importPattern))
      imports.set(featureOf(targetOf(source, path)), belowSrc(path))
  }
  scans.set(feature, { time: Date.now(), imports })
  return imports
}

function check(context, node, source) {
  const file = belowSrc(context.filename)
  if (file.startsWith('..') || !file.includes('/') || /\.test\.ts$/.test(file)) return
  const target = targetOf(source, context.filename)
  if (!target || target.startsWith('..')) return
  if (layerOf(target) > layerOf(file))
    return context.report({
      node,
      message: `"${file.split('/')[0]}" may not import "${target}": imports point to shared code, not back to what uses it.`,
    })

  const [own, other] = [featureOf(file), featureOf(target)]
  const importer = own && other && own !== other && !isTest(file) && importsOf(other).get(own)
  if (importer)
    context.report({
      node,
      message: `"${own}" and "${other}" import each other (see ${importer}): move the shared piece down.`,
    })
}

export default {
  meta: { type: 'problem', schema: [] },
  create: context => ({
    ImportDeclaration: node => check(context, node, node.source.value),
    ExportNamedDeclaration: node => node.source && check(context, node, node.source.value),
    ExportAllDeclaration: node => check(context, node, node.source.value),
    ImportExpression: node =>
      typeof node.source.value === 'string' && check(context, node, node.source.value),
  }),
}
