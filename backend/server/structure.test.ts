/*
 * Tests that read the back end's own sources rather than run a route. One loads the service
 * modules and gathers their route names by file; the other takes raw text and follows the imports
 * depth first. Test files are left out of both globs.
 */
import { posix } from 'node:path'
import { expect, it } from 'vitest'
import type { Services, Sockets } from './service'

/**
 * The keys are root paths such as "/backend/server/service.ts", and importsOf must answer in that
 * same form.
 */
const sources = import.meta.glob<string>(['/backend/**/*.ts', '!**/*.test.ts'], {
  eager: true,
  query: '?raw',
  import: 'default',
})
const serviceFiles = import.meta.glob<{ default?: Services; sockets?: Sockets }>(
  ['/backend/services/**/*.ts', '!**/*.test.ts'],
  { eager: true },
)

it('answers each route in one file only', () => {
  const filesByRoute = new Map<string, string[]>()
  for (const [file, { default: services, sockets }] of Object.entries(serviceFiles))
    for (const name of Object.keys({ ...services, ...sockets })) {
      // "/comment/:id" and "/comment/:commentId" are the same route.
      const route = name.replace(/\/:\w+/g, '/:param')
      filesByRoute.set(route, [...(filesByRoute.get(route) ?? []), file])
    }
  // An empty glob would otherwise pass the next check.
  expect(filesByRoute.size).toBeGreaterThan(0)
  expect([...filesByRoute].filter(([, files]) => files.length > 1)).toEqual([])
})

/** The back-end files that `file` imports at run time; `import type` doesn't count. */
function importsOf(file: string): string[] {
  // Stopping at "=" and quotes lets an import list span lines, and the last group skips packages.
  return [...sources[file].matchAll(/^(?:import|export) (?!type )[^'=]*'([#.][^']*)'/gm)].flatMap(
    ([, source]) => {
      const path = source.startsWith('#') ? `/${source.slice(1)}` : posix.join(posix.dirname(file), source)
      return [path, `${path}.ts`, `${path}/index.ts`].find(candidate => candidate in sources) ?? []
    },
  )
}

it('has no circular imports', () => {
  const circles: string[] = []
  const checked = new Set<string>()
  function visit(file: string, trail: string[]) {
    // This comes before the `checked` test, because files on the trail are already in `checked`.
    if (trail.includes(file))
      return void circles.push([...trail.slice(trail.indexOf(file)), file].join(' > '))
    if (checked.has(file)) return
    checked.add(file)
    for (const imported of importsOf(file)) visit(imported, [...trail, file])
  }
  for (const file of Object.keys(sources)) visit(file, [])
  expect(circles).toEqual([])
})
