/*
 * Mounts the two Wi-Fi pages of a device against a scripted backend and checks which network list
 * they send when reads or saves fail. Both pages read a JSON string, `personalConfig`, and send it
 * back whole, so a lost entry shows in the next save. `open` prepares the status page; the profile
 * page is mounted directly. Some tests let `personalConfig` act as the server's storage: the save
 * handler writes it and the next read returns it.
 */
import { expect, it, onTestFinished, vi } from 'vitest'
import { standIn } from '@/platform/phone'
import { useBackend, type Answers } from '@/qv-base/testing/backend'
import { mount, typeInto } from '@/qv-base/testing/mount'
import ConnectStatus from './device-connect-status.page.vue'
import DeviceProfile from './device-profile.page.vue'

const config = 'GET /ai-voice/app/visit/manager/device/config'
const save = 'POST /ai-voice/app/visit/manager/device/user-config'

function open(answers: Answers) {
  const backend = useBackend(answers)
  const putBack = standIn('badge', { init: async () => ({ code: -1, data: null, msg: '' }) })
  onTestFinished(() => {
    putBack()
    backend.end()
  })
  const { root, tap } = mount(ConnectStatus, {}, '?deviceNo=B')
  const field = () =>
    vi.waitFor(() => {
      // Vue keeps a closing panel in the DOM while its leave transition runs, so the selector
      // skips that panel; otherwise the second `add` could type into the old field.
      const input = root.querySelector<HTMLInputElement>('.panel:not(.panel-leave-active) input')
      if (!input) throw new Error('no field')
      return input
    })
  return { backend, root, tap, field }
}

it('keeps a network that was added when the list could not be loaded again', async () => {
  const personalConfig = JSON.stringify({ wifiList: [{ name: 'Home', password: '' }] })
  const { backend, root, tap, field } = open({ [config]: { data: { personalConfig } }, [save]: {} })
  async function add(name: string) {
    // Counting earlier saves makes the wait below hold out for this save; the first one would
    // otherwise satisfy it at once.
    const saved = backend.paths().filter(path => path === save).length
    await tap('新增')
    await typeInto(await field(), name)
    await tap('确定')
    await vi.waitFor(() => expect(backend.paths().filter(path => path === save)).toHaveLength(saved + 1))
  }
  await vi.waitFor(() => expect(root.textContent).toContain('Home'))
  // Reads fail from here on, so 'Home' and 'Office' can reach the last save only from what the
  // page still holds.
  backend.answers[config] = { code: '500', msg: '服务异常' }
  await add('Office')
  // The trailing space is deliberate: the name is expected back as 'Lobby'.
  await add('Lobby ')
  const { data } = backend.requests.findLast(({ path }) => path.endsWith('/user-config'))!
  const { wifiList } = JSON.parse(data.personalConfig)
  expect(wifiList.map(({ name }: { name: string }) => name)).toEqual(['Home', 'Office', 'Lobby'])
})

it.each([
  ['never arrived', false, ['Office', 'Office']],
  ['lost its answer', true, ['Office', 'Office']],
])('adds a network once beside one like it when its save %s', async (_, isStored, names) => {
  let personalConfig = JSON.stringify({ wifiList: [{ name: 'Office', password: '' }] })
  const store = ({ data }: { data: { personalConfig: string } }) => (personalConfig = data.personalConfig)
  const { backend, root, tap, field } = open({
    [config]: () => ({ data: { personalConfig } }),
    // The comma expression stores first, if at all, and then answers with an error. The page sees
    // the same failure in both rows, while the stored list differs.
    [save]: request => (isStored && store(request), new Error('lost')),
  })
  await vi.waitFor(() => expect(root.textContent).toContain('Office'))
  await tap('新增')
  await typeInto(await field(), 'Office')
  await tap('确定')
  await vi.waitFor(() => expect(root.querySelector('[disabled]')).toBeNull())
  // An unstored save leaves the panel open with its name, and a second tap sends it. A stored one
  // needs no second tap, so both rows end with two entries, not three.
  if (!isStored) {
    expect((await field()).value).toBe('Office')
    backend.answers[save] = request => (store(request), {})
    await tap('确定')
  }
  const stored = () => JSON.parse(personalConfig).wifiList.map(({ name }: { name: string }) => name)
  await vi.waitFor(() => expect(stored()).toEqual(names))
  expect(root.querySelector('.panel:not(.panel-leave-active) input')).toBeNull()
})

it('finds a renamed network whose first save was lost', async () => {
  let personalConfig = JSON.stringify({ wifiList: [{ name: 'Home', password: '' }] })
  const backend = useBackend({
    // A function, so that each read returns the current `personalConfig` and not the first one.
    [config]: () => ({ data: { personalConfig } }),
    [save]: new Error('request:fail'),
  })
  onTestFinished(backend.end)
  const { root, tap } = mount(DeviceProfile, {}, '?deviceNo=B&name=Home')
  await vi.waitFor(() => expect(root.querySelector('input')?.value).toBe('Home'))
  await typeInto(root.querySelector('input'), 'Office')
  await tap('保存配置')
  await vi.waitFor(() => expect(backend.paths()).toContain(save))
  // Another phone has set the password meanwhile, which shows that the list is read again.
  backend.answers[save] = ({ data }) => (
    (personalConfig = data.personalConfig.replace('""', '"88886666"')),
    {}
  )
  await tap('保存配置')
  const password = () => root.querySelector<HTMLInputElement>('input[type=password]')?.value
  await expect.poll(password).toBe('88886666')
})

it('changes the password of a network whose name could not be typed', async () => {
  const network = { name: '云栖雅苑-访客', password: '' }
  const { backend } = open({
    [config]: { data: { personalConfig: JSON.stringify({ wifiList: [network] }) } },
  })
  // The name must be percent-encoded to travel in the query, and the page has to decode it to find
  // the network.
  const { root, tap } = mount(DeviceProfile, {}, `?deviceNo=B&name=${encodeURIComponent(network.name)}`)
  await vi.waitFor(() => expect(root.querySelector('input')?.value).toBe(network.name))
  await typeInto(root.querySelector('input[type=password]'), '88886666')
  await tap('保存配置')
  const saved = () => backend.requests.find(({ path }) => path.endsWith('/user-config'))!.data.personalConfig
  // Until the save is sent, `find` gives undefined and `saved` throws, which `waitFor` treats as a
  // reason to try again.
  await vi.waitFor(() => expect(JSON.parse(saved()).wifiList).toEqual([{ ...network, password: '88886666' }]))
})
