/*
 * Edits the introduction of one business card through the shared form checks, then sends that card
 * and expects its files to be the same afterwards. The second test loads the selection page before
 * and after the sending and compares both lists of files as plain strings.
 */
import { expect, it, onTestFinished } from 'vitest'
import type { CardSendConfig } from '../../src/pages/selfCard/cardApi'
import { openPhone } from '../phone'
import { describeEditForms } from './forms'

/** Her card has files whose names tell no type. */
const owner = '13800000013'
const cardId = '11019013'

describeEditForms(owner, [
  {
    name: 'business card',
    route: `/pages/selfCardEdit/selfCardEdit?cardId=${cardId}`,
    field: '个人简介内容',
    isRequired: true,
    request: '/card/api/cards',
    record: `/card/api/cards/${cardId}`,
    at: 'personalIntroContext',
  },
])

it('a sending keeps the files of both lists, also those that nobody ticked', async () => {
  const phone = await openPhone({ as: owner })
  onTestFinished(phone.close)
  const { page, top } = phone
  async function open() {
    // The wait starts before the visit, as a quick answer would be missed otherwise.
    const response = page.waitForResponse(/\/send-config/)
    await phone.visit(`/pages/selfCardSendSelect/selfCardSendSelect?cardId=${cardId}`)
    const { estateFileGroups, aiFileGroups }: CardSendConfig = (await (await response).json()).data
    return [estateFileGroups, aiFileGroups].map(groups =>
      groups!.flatMap(({ sourceCode, files }) => files!.map(({ fileName }) => `${sourceCode} ${fileName}`)),
    )
  }
  const before = await open()
  // Makes sure that the case in question, a file name without a type, is really among the files.
  expect(before.flat()).toContain('knowledge-base 样板间 No.3a')
  for (const title of ['项目资料', 'AI分身']) await top.getByRole('switch', { name: title }).tap()
  await Promise.all([
    page.waitForResponse(/\/send-files/),
    top.getByRole('button', { name: '面对面扫码' }).tap(),
  ])
  await page.getByAltText('名片二维码').waitFor()
  expect(await open()).toEqual(before)
}, 60_000)
