/*
 * Exercises the card and avatar composables with mocked APIs whose answers the tests release by
 * hand. That lets a later request finish before an earlier one, to check which result stays on
 * show. One case checks how stored page controls decide the card mode, and the last one that a
 * change of project waits for a picture still being saved.
 */
import { expect, it, vi } from 'vitest'
import * as media from '@/platform/media'
import { savesEnded } from '@/qv-base/sessionWork'
import { vrzBaseApi } from '@/vorenza/qv-base/api/base'
import { baseVisitApi } from '../../api/baseVisit'
import { cardApi } from '../../api/card'
import { saveAuthConfig } from '../../utils/storage'
import { useMineAvatar } from './useMineAvatar'
import { useMineCard } from './useMineCard'

vi.mock('@/platform/media')
vi.mock('@/vorenza/qv-base/api/base')
vi.mock('../../api/baseVisit')
vi.mock('../../api/card')

const ok = (data: unknown) => ({ code: '0', msg: '', data }) as never
/**
 * Keeps requests open: `answers[n]` settles request number n, counted from 0, with a successful
 * answer around the given data.
 */
function held() {
  const answers: ((data: unknown) => void)[] = []
  return { answers, request: () => new Promise<never>(resolve => answers.push(data => resolve(ok(data)))) }
}

it('shows the card of the project that was entered last, without the visitors of the one before', async () => {
  const { answers, request } = held()
  vi.mocked(cardApi.newGetCardInfo).mockImplementation(request)
  vi.mocked(cardApi.newQueryBrowsingCount).mockResolvedValue(ok({ browsingCount: 7 }))
  const mine = useMineCard()
  const first = mine.loadCard()
  answers[0]({ aiCardId: '1', saleName: '甲' })
  await first
  expect(mine.visitorCount.value).toBe(7)

  // The two loads overlap. The newer one settles first, with a card that has no `aiCardId` and so
  // clears the count; the older answer must then change nothing.
  const loads = [mine.loadCard(), mine.loadCard()]
  answers[2]({ saleName: '乙' })
  await loads[1]
  answers[1]({ aiCardId: '1', saleName: '甲' })
  await loads[0]
  expect([mine.card.value?.saleName, mine.visitorCount.value]).toEqual(['乙', undefined])
})

it.each([
  [[1, 2], true],
  [['1'], true],
  [['2'], false],
  [null, false],
])('counts the materials with the page controls %o: %s', (voranePageControl, expected) => {
  saveAuthConfig({ func: { card_info: true }, voranePageControl } as never)
  expect(useMineCard().isCardMode.value).toBe(expected)
})

it('keeps a new picture when the old one arrives late', async () => {
  const { answers, request } = held()
  vi.mocked(vrzBaseApi.getUserInfo).mockImplementation(request)
  vi.mocked(media.choosePictures).mockResolvedValue([{ path: '/new.jpg' }] as never)
  vi.mocked(baseVisitApi.updateFile).mockResolvedValue(ok('https://files/new.jpg'))
  const avatar = useMineAvatar()
  const loaded = avatar.loadAvatar()
  await avatar.changeAvatar()
  // This picture was asked for before the change, so its answer is out of date by now.
  answers[0]({ userAvatar: 'https://files/old.jpg' })
  await loaded
  expect(avatar.small.value).toContain('new.jpg')
})

it('has a change of project wait for a new picture, which would end up there', async () => {
  const { answers, request } = held()
  vi.mocked(media.choosePictures).mockResolvedValue([{ path: '/new.jpg' }] as never)
  vi.mocked(baseVisitApi.updateFile).mockImplementation(request)
  const { changeAvatar } = useMineAvatar()
  void changeAvatar()
  await vi.waitFor(() => expect(answers).toHaveLength(1))
  // `mockClear` drops calls from before and returns the same mock, so the count starts at 0.
  const saved = vi.mocked(baseVisitApi.saveHeadImage).mockClear()
  const changed = savesEnded().then(() => saved.mock.calls.length)
  // Gives `savesEnded` a turn in which it could resolve too early. The upload is still held then,
  // so the count would be 0 instead of 1.
  await new Promise(done => setTimeout(done))
  answers[0]('https://files/new.jpg')
  expect(await changed).toBe(1)
})
