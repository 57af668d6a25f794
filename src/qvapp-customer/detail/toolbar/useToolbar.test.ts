import { afterEach, expect, it, vi } from 'vitest'
import { getCachedDetailMenus } from '@/qvapp-customer/utils/storage'
import { useBackend } from '@/qv-base/testing/backend'
import { openDetail } from '../testing'
import { useToolbar } from './useToolbar'

let end = () => {}
afterEach(() => end())

it('keeps for the next customer what this one does not offer, when the user arranges the bar', async () => {
  const backend = useBackend({ 'GET /ai-voice/permission': { data: ['@av:nlp:zhipu'] } })
  let toolbar!: ReturnType<typeof useToolbar>
  const page = openDetail('', () => {
    toolbar = useToolbar({ canInviteCollaborator: false }, () => {})
  })
  end = () => (page.close(), backend.end())
  await vi.waitFor(() => expect(toolbar.menusReady.value).toBe(true))
  const offered = toolbar.allowedMenus.value
  expect(offered.map(({ type }) => type)).not.toContain('chooseCollaborator')
  toolbar.arrange(offered.slice(0, 2), offered.slice(2))
  // A missing one would come back at the front.
  expect(getCachedDetailMenus()[0].type).toBe(offered[0].type)
})
