/*
 * Checks that the preview page, once told that the card was saved, no longer passes its earlier
 * copy to the edit page while the reload is pending or after it has failed.
 */
import { expect, it, onTestFinished } from 'vitest'
import { events } from '@/platform/events'
import { standIn } from '@/platform/phone'
import { mount } from '@/qv-base/testing/mount'
import { answerWith, failsWith } from '@/qvapp-vrz/testing/answerWith'
import Preview from './preview.page.vue'

it.each([
  ['is still on its way', () => new Promise(() => {})],
  ['could not be loaded', failsWith('-88')],
])('hands no old card to the edit page when the saved one %s', async (_, later) => {
  // Kept as an object so that the answer can be swapped after the first load has succeeded.
  const answers: Record<string, unknown> = { '/query-card': { saleName: '林晓', attach: '' } }
  const sent = answerWith(answers)
  const opened: { hasOpener: boolean }[] = []
  const handed: unknown[] = []
  const openPage = async (_url: string, options?: object) => {
    // Passing options would tell the edit page that a card is coming, and it would wait for one
    // that is not sent.
    opened.push({ hasOpener: !!options })
    return { ok: true }
  }
  onTestFinished(standIn('pages', { openPage }))
  onTestFinished(events.on('aiCardEditGetCardInfo', card => handed.push(card)))

  const { root, tap } = mount(Preview)
  await expect.poll(() => root.textContent).toContain('林晓')
  answers['/query-card'] = later
  events.emit('aiCardEditRefreshCardInfo')
  // The second query shows that the reload has begun before the edit button is tapped.
  await expect.poll(() => sent('/query-card')).toHaveLength(2)
  await tap('编辑名片')
  await expect.poll(() => opened).toEqual([{ hasOpener: false }])
  expect(handed).toEqual([])
})
