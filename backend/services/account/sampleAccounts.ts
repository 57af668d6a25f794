/*
 * Answers one route with the people whose phones stand in two account tables, each with name,
 * phone, password and a role label. Both groups pass through the same filter and differ in the
 * phone table and in how the role is worded.
 */
import { defineService } from '#backend/server/service'
import { accounts, moduleAccounts } from '#backend/tour'
import { moduleRoleNames, roleNames, type Person } from '#backend/world/people'
import type { SampleAccounts } from '@/platform/simulator/panel/backend'
import { smsCode } from './account'

/**
 * The first entry in roles wins over the tenant role, and a role without a name gets the fallback
 * label.
 */
const roleOf = ({ roles, tenantRole }: Person) =>
  roleNames[Object.values(roles)[0] ?? tenantRole] ?? '暂无项目'
const moduleRoleOf = ({ moduleRoles }: Person) => moduleRoleNames[moduleRoles[0]!]

/** For the simulated phone's panel. */
export default defineService({
  'GET /local-backend/accounts': ({ world }): SampleAccounts => {
    // The result follows the order of world.people.all, not that of the phone table.
    const list = (phones: Record<string, string>, role: (person: Person) => string) =>
      world.people.all
        .filter(({ phone }) => Object.values(phones).includes(phone))
        .map(person => ({
          name: person.name,
          phone: person.phone,
          password: person.password,
          role: role(person),
        }))
    return {
      smsCode,
      accounts: { 案场: list(accounts, roleOf), 'Vorane+': list(moduleAccounts, moduleRoleOf) },
    }
  },
})
