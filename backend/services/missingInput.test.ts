// @vitest-environment node
import { expect, it } from 'vitest'
import { pace } from '#backend/server/streams'
import type { ServiceFile } from '#backend/server/server'
import { backendOf } from '#backend/testing/ask'

/**
 * The test loads the service modules below this folder, test files excepted, and sends their
 * requests without real input to find handlers that fail with status 500.
 */
const files = import.meta.glob<
  Pick<ServiceFile, 'services' | 'sockets'> & { default: ServiceFile['services'] }
>(['./**/*.ts', '!**/*.test.ts'], { eager: true })
pace.piece = 0

it('answers every request that lacks its input with a message, not with a crash', async () => {
  const services = Object.entries(files).map(([name, file]) => ({ name, services: file.default }))
  const { ask, as } = backendOf(...services)
  const requests = services
    .flatMap(file => Object.keys(file.services ?? {}))
    .filter(name => !name.includes('*') && !name.startsWith('PUT /file/'))
  // An empty or wrong file pattern would otherwise let the test pass with nothing asked.
  expect(requests.length).toBeGreaterThan(1000)
  const statuses = await Promise.all(
    requests.map(async name => {
      const body = name.startsWith('GET') ? undefined : {}
      return (await ask(name.replace(/:(\w+)/g, '1'), body, as('9001'))).status
    }),
  )
  // Promise.all keeps the order, so positions match and a failure lists the requests by name.
  expect(requests.filter((_, at) => statuses[at] === 500)).toEqual([])
}, 60_000)
