import { ESLint } from 'eslint'
import { expect, it } from 'vitest'

const eslint = new ESLint()
const style = (css: string) => `<template><p /></template>\n<style>\np { ${css} }\n</style>\n`
const phones = 'app/phones'
const webPages = 'app/web-pages'

it.each([
  ['a.ts', 'export const a = [1].toSorted()', phones],
  ['a.ts', 'export const a = AbortSignal.any([])', phones],
  ['a.ts', 'export const a = /(?<!x)y/', phones],
  ['a.ts', 'export const a = new RegExp(String.raw`(?<=x)y`)', phones],
  ['a.ts', 'export const a = new Map().values().map(String)', phones],
  ['a.ts', 'export const a = Object.values({}).map(String).findLast(Boolean) ?? /(?<name>x)/', undefined],
  ['a.vue', '<template><p>{{ [1].toReversed() }}</p></template>', phones],
  ['a.vue', style('color: color-mix(in srgb, red, blue)'), phones],
  ['a.vue', style('max-height: 100vh; height: calc(100dvh - 4px)'), phones],
  ['a.vue', style('height: 100vh; height: 100dvh'), undefined],
  ['a.css', 'p { --high: 100vh; --high: 100dvh }', phones],
  ['a.css', '@supports (height: 1dvh) { p { --high: 100dvh } }', undefined],
  ['a.ts', "export const a = '/qv-base/pages/webview/webview?url=x'", webPages],
  ['a.ts', "export { WebView } from '@/platform/webview'", webPages],
  ['a.vue', '<template><iframe src="https://x.cn" /></template>', webPages],
])('%s: %s', async (name, code, rule) => {
  const [{ messages }] = await eslint.lintText(code, { filePath: `src/pages/sample/${name}` })
  expect(messages.map(({ ruleId }) => ruleId)).toEqual(rule ? [rule] : [])
})
