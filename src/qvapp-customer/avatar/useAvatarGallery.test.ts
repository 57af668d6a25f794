/*
 * Runs the gallery inside a small Vue app against a pretend backend whose store is the array
 * `pictures`. A listener on the event 'changed' plays the page that opened the gallery and
 * collects its reports. A test calls open with picture ids, acts on the gallery, and then compares
 * pictures, reports, requests or toasts. Backend and listener are set up anew before each test and
 * taken down after it, because the variables below are shared.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { createApp } from 'vue'
import { answerEvent, events } from '@/platform/events'
import { standIn } from '@/platform/phone'
import { useBackend } from '@/qv-base/testing/backend'
import { useAvatarGallery, type AvatarReport } from './useAvatarGallery'

const base = '/customer/customer/customer'
let pictures: { avatar: { id: string; url: string }; selected: number }[]
let reports: AvatarReport[]
let backend: ReturnType<typeof useBackend>
let stop: () => void
let gallery: ReturnType<typeof useAvatarGallery>

beforeEach(() => {
  reports = []
  stop = events.on(answerEvent('changed'), (report: AvatarReport) => void reports.push(report))
  backend = useBackend({
    [`GET ${base}/avatars`]: () => ({ data: pictures }),
    [`POST ${base}/avatar/switch`]: ({ data }) => {
      // Marks the chosen picture and clears the others, so a later load sees what the switch did.
      for (const picture of pictures) picture.selected = Number(picture.avatar.id === data.avatar)
      return {}
    },
    [`POST ${base}/avatar/del`]: ({ data }) => {
      pictures = pictures.filter(({ avatar }) => avatar.id !== data.avatar)
      return {}
    },
  })
})
afterEach(() => {
  backend.end()
  stop()
})

async function open(...ids: string[]) {
  pictures = ids.map(id => ({ avatar: { id, url: `/${id}.png` }, selected: 0 }))
  // The composable runs within setup; the null render function draws nothing.
  const setup = () => ((gallery = useAvatarGallery()), () => null)
  // Mounting runs setup at once, so `gallery` is set before the next line and before open first
  // waits.
  createApp({ setup }).mount(document.createElement('div'))
  gallery.query.value = { customerId: '1', trace: 'customer-edit', avatar: '', evtKey: 'changed' }
  await gallery.load()
  return gallery
}

// No picture is marked, so the first, a, counts as current. Removing it switches to b and reports
// b; removing b leaves nothing, and '__deleted__' is reported.
it('another picture takes the place of a deleted one, and the opener hears of the last', async () => {
  const gallery = await open('a', 'b')
  expect(gallery.current.value?.avatarId).toBe('a')
  await gallery.remove()
  expect(gallery.list.value.map(entry => entry.avatarId)).toEqual(['b'])
  await gallery.remove()
  expect(reports.map(({ avatar, action }) => [avatar, action])).toEqual([
    ['b', 'delete'],
    ['__deleted__', 'delete'],
  ])
})

it('shows a deleted picture no longer, although the opener still has its address', async () => {
  const gallery = await open('a')
  gallery.query.value.avatar = '/a.png'
  await gallery.remove()
  // With no picture left the report falls back to the opener's address, which is cleared
  // afterwards so that the preview is empty.
  expect(reports).toMatchObject([{ avatar: '/a.png', action: 'delete' }])
  expect(gallery.previewUrl.value).toBe('')
})

// The gallery switches to b before it asks for the deletion, so the refusal has to bring a switch
// back to a. The user sees one toast, and the opener hears nothing.
it('a refused deletion leaves the customer with the picture that was there', async () => {
  const gallery = await open('a', 'b')
  backend.answers[`POST ${base}/avatar/del`] = { code: '400', msg: '不能删除' }
  await gallery.remove()
  expect(pictures.find(({ selected }) => selected)?.avatar.id).toBe('a')
  expect(gallery.current.value?.avatarId).toBe('a')
  expect([backend.toasts, reports]).toEqual([['不能删除'], []])
})

it('takes no picture before it knows how many there are', async () => {
  const choosePictures = vi.fn(async () => [])
  const putBack = standIn('media', { choosePictures })
  // Deliberately not awaited: the list is still loading during the first pick, which must end
  // before the picture chooser opens.
  const opened = open('a')
  const { pick } = gallery
  await pick('album')
  expect(choosePictures).not.toHaveBeenCalled()
  await opened
  await pick('album')
  expect(choosePictures).toHaveBeenCalledOnce()
  putBack()
})

it('a tap on the current picture, or a sixth picture, sends nothing', async () => {
  const gallery = await open('a', 'b', 'c', 'd', 'e')
  // Drops the request made by opening, so the empty list below speaks for the two taps alone.
  backend.requests.length = 0
  await gallery.choose(gallery.list.value[0])
  await gallery.pick('album')
  expect(backend.requests).toEqual([])
  expect(backend.toasts).toEqual(['最多上传5张头像,请删除后再进行上传'])
})

// Both codes give the same error text; only 400 counts as a refusal.
it.each([
  ['400', true],
  ['500', false],
])('tells a customer who is gone from a failure: %s', async (code, isGone) => {
  const gallery = await open()
  backend.answers[`GET ${base}/avatars`] = { code, msg: '加载失败' }
  await gallery.load()
  expect([gallery.error.value, gallery.isRefused.value]).toEqual(['加载失败', isGone])
})
