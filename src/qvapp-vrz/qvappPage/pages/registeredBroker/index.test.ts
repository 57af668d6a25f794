/*
 * Checks that the broker page draws its poster from the card that the server returns. Poster
 * making is replaced by a spy, so the test looks at the content passed in and not at a picture.
 */
import { expect, it, onTestFinished, vi } from 'vitest'
import { mount } from '@/qv-base/testing/mount'
import { answerWith } from '@/qvapp-vrz/testing/answerWith'
import { getAuthConfig, saveAuthConfig } from '@/vorenza/qv-base/utils/storage'
import { makePoster } from '../dayShare/poster'
import RegisteredBroker from './index.page.vue'

vi.mock('../dayShare/poster', async original => ({
  ...(await original<object>()),
  // The rest of the module stays real; only the font warm-up and the drawing are replaced.
  loadPosterFonts() {},
  makePoster: vi.fn(),
}))

it("draws the card's present texts, not those of the session", async () => {
  // The stored post differs from the answered one, or the test couldn't tell which was used.
  saveAuthConfig({ ...getAuthConfig(), card: { saleName: '许诺', post: '置业顾问' } })
  answerWith({ '/get-card': { saleName: '许诺', post: '销售主管' } })
  onTestFinished(() => void vi.restoreAllMocks())
  mount(RegisteredBroker)
  await vi.waitFor(() => expect(makePoster).toHaveBeenCalled())
  expect(makePoster).toHaveBeenCalledWith(expect.objectContaining({ saleName: '许诺', post: '销售主管' }))
})
