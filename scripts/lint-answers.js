/**
 * Some requests resolve although they have failed: those of `servicePost` and its kin, and those with `isReject: false`.
 * Code that drops their response goes on as if everything were saved. `void` marks a request that may fail, and
 * `Promise.allSettled` one whose end is waited for all the same.
 */
import { existsSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { src, targetOf } from './lint-layers.js'

const message =
  'This request resolves also when it fails: check its response, or send it with POST, PUT or DELETE, which reject.'
const resolving = /\bservice(?:Post|Put|Delete)\b|\bisReject: false\b/
const checked = /\b(?:error|isOk|dataOf)\b|\.code\b/
const wrappers = /^(?:masked|saveWithoutForm|Promise\.all)$/

/** A declaration, or a member of a table, with its indented lines: Prettier has formatted all of them. */
const blockOf = (text, start) =>
  new RegExp(`^( *)${start}\\b.*(?:\\n(?:\\1[ })\\]>].*)?)*`, 'm').exec(text)?.[0]

/** Whether the function that a module calls "save" or "api.save" resolves with its failure. */
function resolves(text, file, name, depth = 0) {
  const [first, member] = name.split('.')
  const found = blockOf(text, `(?:export )?(?:const|(?:async )?function) ${first}`)
  if (!found) {
    const imported = new RegExp(
      `^(?:im|ex)port [^']*?(?:(\\w+|\\*) as )?\\b${first}\\b[^']* from '([^']+)'`,
      'm',
    )
    const [, original = first, source] = imported.exec(text) ?? []
    const target = source && join(src, targetOf(source, file))
    const path = [`${target}.ts`, `${target}/index.ts`].find(existsSync)
    if (!path || depth > 3) return false
    const next = original === '*' ? member : [original, member].filter(Boolean).join('.')
    return resolves(readFileSync(path, 'utf8'), path, next, depth + 1)
  }
  const body = member ? blockOf(found, `(?:async )?${member}`) : found
  if (!body || checked.test(body)) return false
  const options = [...text.matchAll(/^const (\w+) = \{[^}]*isReject: false/gm)].map(([, option]) => option)
  if (resolving.test(body) || options.some(option => new RegExp(`\\b${option}\\b`).test(body))) return true
  return [...body.matchAll(/(?:=>|return|send:)\s+([\w.]+)/g)].some(
    ([, called]) => depth < 3 && called !== name && resolves(text, file, called, depth + 1),
  )
}

export default {
  meta: { type: 'problem', schema: [] },
  create({ sourceCode, filename, report }) {
    const isWrapper = node => node.type === 'CallExpression' && wrappers.test(sourceCode.getText(node.callee))
    function isDropped(node) {
      const { parent } = node
      switch (parent.type) {
        case 'ExpressionStatement':
          return true
        case 'LogicalExpression':
          return parent.right === node && isDropped(parent)
        case 'ConditionalExpression':
          return parent.test !== node && isDropped(parent)
        case 'ArrowFunctionExpression':
        case 'ArrayExpression':
          return isWrapper(parent.parent) && isDropped(parent.parent)
        default:
          return parent.type === 'AwaitExpression' && isDropped(parent)
      }
    }
    return {
      CallExpression(node) {
        const name = sourceCode.getText(node.callee)
        if (/^[\w.]+$/.test(name) && isDropped(node) && resolves(sourceCode.text, filename, name))
          report({ node, message })
      },
    }
  },
}
