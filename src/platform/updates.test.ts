import { expect, test, vi } from 'vitest'

vi.mock('./pages', () => ({ openPage: vi.fn() }))

const script = (name: string) => `<script type="module" crossorigin src="./assets/${name}"></script>`

test.each([
  ['index-new1.js', { code: 1, version: 'new1', is_mandatory: false }],
  ['index-old1.js', { code: 0, version: '' }],
])('a server with %s', async (name, offer) => {
  vi.resetModules()
  Object.assign((window as any).happyDOM.settings, { handleDisabledFileLoadingAsSuccess: true })
  document.head.innerHTML = script('index-old1.js')
  const ask = vi.fn(async () => new Response(`<html><head>${script(name)}</head></html>`))
  vi.stubGlobal('fetch', ask)
  const { checkUpdate } = await import('./updates')
  expect(await checkUpdate()).toMatchObject({ code: 0 })
  expect(ask).not.toHaveBeenCalled()
  vi.setSystemTime(Date.now() + 10 * 60_000)
  expect(await checkUpdate()).toMatchObject(offer)
  await checkUpdate()
  expect(ask).toHaveBeenCalledTimes(1)
  expect(await checkUpdate(true)).toMatchObject(offer)
  expect(ask).toHaveBeenCalledTimes(2)
  vi.unstubAllGlobals()
  vi.useRealTimers()
})
