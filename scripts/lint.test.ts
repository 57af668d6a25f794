import { ESLint } from 'eslint'
import { expect, it } from 'vitest'

const eslint = new ESLint()
const style = (css: string) => `<template><p /></template>\n<style>\np { ${css} }\n</style>\n`
const phones = 'app/phones'
const webPages = 'app/web-pages'
const edits = 'app/edits'
const answers = 'app/answers'
const remove = "import { removeCollaborator as remove } from '@/api/customerCollaborateApi'\n"
const table =
  "const api = {\n  save: endpoint('POST', '/note', { isReject: false }),\n  send: endpoint('POST', '/note'),\n}\n"
const request = (name: string, options: string) =>
  `import { POST } from '@/qv-base/http/http'\nexport const ${name} = (params: object) => POST({ ${options} })`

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
  ['a.ts', "window.open('https://x.cn')", webPages],
  ['a.ts', "location.href = 'https://x.cn'", webPages],
  ['a.ts', 'export const a = location.href', undefined],
  ['a.ts', "export const a = (location: string) => location.replace('市', '')", undefined],
  ['a.ts', request('saveNote', "url: '/note', params"), edits],
  ['a.ts', request('note', "url: '/note/edit', params: { text: params }"), edits],
  ['a.ts', request('saveNote', "url: '/note', params, isFormatParams: false"), undefined],
  ['a.ts', request('getNotes', "url: '/note/page', params"), undefined],
  ['a.ts', `${remove}await remove('1')`, answers],
  ['a.ts', `${remove}await masked('', () => remove('1'))`, answers],
  ['a.ts', `${remove}const removeOnce = createdOnce({ send: remove })\nawait removeOnce('1')`, answers],
  ['a.ts', `${remove}void remove('1')\nexport const { error } = await remove('2')`, undefined],
  ['a.ts', `${table}await api.save()`, answers],
  ['a.ts', `${table}await api.send()`, undefined],
])('%s: %s', async (name, code, rule) => {
  const [{ messages }] = await eslint.lintText(code, { filePath: `src/pages/sample/${name}` })
  expect(messages.map(({ ruleId }) => ruleId)).toEqual(rule ? [rule] : [])
})
