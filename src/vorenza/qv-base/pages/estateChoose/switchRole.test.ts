/*
 * Follows a choice across two pages: the role page is mounted, the address it opens is caught, and
 * the estate page is mounted with that address. Both roles have the same name, so the estate page
 * can only find the right estates if the role's id travels along.
 */
import { expect, it, onTestFinished } from 'vitest'
import { loadRoutes } from '@/platform/pages'
import { standIn } from '@/platform/phone'
import { useBackend } from '@/qv-base/testing/backend'
import { mount } from '@/qv-base/testing/mount'
import EstateChoice from './switchEstate.page.vue'
import RoleChoice from './switchRole.page.vue'

it('leads into the second of two roles that share their name', async () => {
  await loadRoutes()
  // Ids carry the role: `role('2', '澄园', '山房')` yields `2-澄园` and `2-山房`, so the final request
  // shows which role was used.
  const role = (rid: string, ...names: string[]) => ({
    rid,
    roleName: '置业顾问',
    roleType: 'project',
    estateList: names.map(estateName => ({ estateId: `${rid}-${estateName}`, estateName })),
  })
  const roleList = [role('1', '云栖', '江湾'), role('2', '澄园', '山房')]
  const backend = useBackend({ 'POST /auth/v6/change-tenant': { data: { roleList } } })
  onTestFinished(backend.end)
  let choice = ''
  onTestFinished(standIn('pages', { openPage: async (url: string) => ((choice = url), { ok: true }) }))

  const roles = mount(RoleChoice, {}, '/switchRole?userId=u')
  // Index 1 picks the second of the two equal names.
  await roles.tap('置业顾问', 1)
  await roles.tap('确认选择')
  await expect.poll(() => choice).not.toBe('')
  const estates = mount(EstateChoice, {}, choice)
  await estates.tap('山房')
  await estates.tap('进入首页')
  await expect
    .poll(() => backend.requests.find(({ path }) => path === '/auth/v6/role-project')?.data)
    .toMatchObject({ rid: '2', estateId: '2-山房' })
})
