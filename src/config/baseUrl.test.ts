import { readdirSync, readFileSync } from 'node:fs'
import { parseEnv } from 'node:util'
import { expect, it } from 'vitest'

const namesIn = (text: string, pattern: RegExp) =>
  [...new Set([...text.matchAll(pattern)].map(([, name]) => name))].sort()

it('reads exactly the settings that .env.example names', () => {
  const code = readdirSync('src', { recursive: true, encoding: 'utf8' })
    .filter(path => /(?<!\.test)\.(ts|vue)$/.test(path))
    .map(path => readFileSync(`src/${path}`, 'utf8'))
    .join()
  expect(namesIn(readFileSync('.env.example', 'utf8'), /^(?:# )?VITE_(\w+)=/gm)).toEqual(
    namesIn(code, /\b(?:VITE_|setting\(')([A-Z_]+)/g),
  )
})

it('keeps the "#" of the address that shared links begin with', () =>
  expect(parseEnv(readFileSync('.env.example', 'utf8')).VITE_SHARE).toMatch(/^https:.+\/#\/$/))
