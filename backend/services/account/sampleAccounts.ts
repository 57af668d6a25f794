import { defineService } from '#backend/server/service'
import { accounts } from '#backend/tour'
import { roleNames } from '#backend/world/people'
import type { SampleAccounts } from '@/platform/simulator/panel/backend'
import { smsCode } from './account'

/** For the simulated phone's panel. */
export default defineService({
  'GET /local-backend/accounts': ({ world }): SampleAccounts => ({
    smsCode,
    accounts: world.people.all
      .filter(({ phone }) => Object.values(accounts).includes(phone))
      .map(({ name, phone, password, tenantRole, roles }) => ({
        name,
        phone,
        password,
        role: roleNames[Object.values(roles)[0] ?? tenantRole] ?? '暂无项目',
      })),
  }),
})
