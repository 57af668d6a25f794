/*
 * Tests the campaign composable against mocked requests, without a page around it. Each test sets
 * the answers first, creates its own instance, drives it through `load`, `tapMain` or `confirm`,
 * and then reads the exposed refs. Answers set with `mockResolvedValue` last until they are
 * replaced, while the `Once` variants serve a single call, so their order matters.
 */
import { expect, it, vi } from 'vitest'
import * as api from '@/qv-base/http/interfaces/campaign'
import { useCampaign } from './useCampaign'

// Vitest hoists both mocks above the imports, so the composable never gets the real modules.
vi.mock('@/platform/dialogs', () => ({ showToast() {} }))
vi.mock('@/qv-base/http/interfaces/campaign')

/**
 * Typed as `never`, so that one helper fits the response type of every request.
 */
const ok = (data: unknown) => ({ code: '0', msg: '', data }) as never

it.each([
  [7, ['6', '7']],
  ['7', [6, 7]],
])('offers the prize chosen at sign-up (%j) among the ids %j', async (prePrizeId, ids) => {
  vi.mocked(api.getCampaignPrizes).mockResolvedValue(ok(ids.map(id => ({ id }))))
  const campaign = useCampaign()
  // An achieved challenge without a claimed prize makes the button open `receivePri`, and
  // `tapMain` then loads the prizes. If 7 and '7' did not match, the first prize would be selected
  // instead.
  Object.assign(campaign.joinDetail.value, { status: 'achieved', prePrizeId })
  await campaign.tapMain()
  expect(campaign.priList.value.map(({ isSeleted }) => isSeleted)).toEqual([false, true])
})

it('offers no second sign-up when only the progress fails to load after the first', async () => {
  const now = Date.now()
  // Started a second ago and ending in a day, so the campaign is running and `load` opens the
  // choice of a prize by itself.
  const detail = { status: 1, startTime: now - 1000, endTime: now + 86_400_000 }
  vi.mocked(api.getCampaignDetail).mockResolvedValue(ok(detail))
  vi.mocked(api.getCampaignQualification).mockResolvedValue(ok({ enable: true }))
  vi.mocked(api.getCampaignPrizes).mockResolvedValue(ok([{ id: 7 }]))
  vi.mocked(api.getCampaignProgress).mockResolvedValueOnce(ok({ status: 'notparticipating' }))
  vi.mocked(api.getPrizeCollection).mockResolvedValue(ok(undefined))
  vi.mocked(api.getCampaignRank).mockResolvedValue(ok(undefined))
  const campaign = useCampaign()
  await campaign.load()
  // Queued only after `load`, so it hits the read that follows the sign-up. The button must then
  // rely on the status `ongoing` that was set locally.
  vi.mocked(api.getCampaignProgress).mockRejectedValueOnce({ code: '500', msg: '系统繁忙' })
  await campaign.confirm()
  expect([campaign.centerPop.visible, campaign.button.value.opens]).toEqual([false, undefined])
})

it('takes rules that are no JSON for none, and neither ends the campaign nor offers another try', async () => {
  // Status 0 would open the `end` popup if the config could be read.
  vi.mocked(api.getCampaignDetail).mockResolvedValue(ok({ status: 0, config: '{rule' }))
  for (const request of [api.getCampaignProgress, api.getPrizeCollection, api.getCampaignRank])
    vi.mocked(request).mockResolvedValue(ok(undefined))
  const campaign = useCampaign()
  await campaign.load()
  expect([campaign.rule.value, campaign.centerPop.visible, campaign.loadError.value]).toEqual([[], false, ''])
})
