import { expect, it } from 'vitest'
import { withMicrophone } from './microphone'
import { openPhone } from './phone'

it('renews a voiceprint: consent, 30 seconds of reading, the quality check, the task', async () => {
  await withMicrophone(async browser => {
    const { page, top, visit, errors } = await openPhone({ as: 'manager', browser })
    await visit('/qv-base/pages/userInfo/index')
    // A tap before the state is known does nothing.
    await top.getByText('查询中').waitFor({ state: 'hidden' })
    await top.getByText('声纹信息').click()
    await top.getByRole('button', { name: '更新声纹' }).click()

    const goOn = top.getByRole('button', { name: '同意并继续' })
    const [rules, consent] = [0, 1].map(box => top.getByRole('checkbox').nth(box))
    const tick = { position: { x: 10, y: 18 } }
    await consent.click(tick)
    await top.getByText('《声纹信息处理规则》').click()
    await page.frameLocator('iframe').getByText('撤回').first().waitFor()
    await page.goBack()
    expect([await rules.isChecked(), await consent.isChecked(), await goOn.isDisabled()]).toEqual([
      false,
      true,
      true,
    ])
    await rules.click(tick)
    await goOn.click()

    const began = Date.now()
    await top.getByRole('button', { name: '开始录制' }).click()
    await top.getByText('录制中').waitFor()
    // The server measures the file: it is as long as it should be, and not silent.
    await top.getByText('达标').waitFor({ timeout: 90_000 })
    expect(Date.now() - began).toBeGreaterThan(29_000)
    await top.getByText('清晰', { exact: true }).waitFor()
    await top.getByRole('button', { name: '提交并生成声纹' }).click()
    // On a slow machine the voiceprint may be active already.
    await top.getByText(/声纹(更新中|已生效)/).waitFor()

    // Consent and recording have nothing more to say.
    await page.goBack()
    await top.getByText(/^(更新中|已生效)$/).waitFor()
    expect(page.url()).toContain('userInfo/index')
    expect(errors).toEqual([])
  })
}, 180_000)

it.each([null, { status: 'REVOKED' }])('offers a first recording when the server knows %j', async data => {
  const { page, top, visit, close } = await openPhone({ as: 'manager' })
  await page.route('**/saas/voiceprint/status*', route => route.fulfill({ json: { code: '0', data } }))
  await visit('/qv-base/pages/voiceprint/index')
  await top.getByText('还没有录制声纹').waitFor()
  await close()
})
