/** Imports point to the same layer or a lower one: shared code never knows the features that use it. */
import { dirname, relative, resolve } from 'node:path'

const layers = [
  ['platform'],
  ['config', 'utils', 'constants', 'static'],
  ['qv-base'],
  ['api', 'stores', 'composables', 'services'],
  ['components'],
]
const featureLayer = layers.length
const src = resolve(import.meta.dirname, '..', 'src')

function layerOf(path) {
  const [folder, next] = path.split('/')
  if (folder === 'qv-base' && next === 'pages') return featureLayer
  const layer = layers.findIndex(names => names.includes(folder))
  return layer < 0 ? featureLayer : layer
}

function check(context, node, source) {
  const file = relative(src, context.filename).replaceAll('\\', '/')
  if (file.startsWith('..') || !file.includes('/') || /\.test\.ts$/.test(file)) return
  const target = source.startsWith('@/')
    ? source.slice(2)
    : source.startsWith('.')
      ? relative(src, resolve(dirname(context.filename), source))
      : ''
  if (!target || target.startsWith('..')) return
  if (layerOf(target) > layerOf(file))
    context.report({
      node,
      message: `"${file.split('/')[0]}" may not import "${target}": imports point to shared code, not back to what uses it.`,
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
