/*
 * Checks what the team choice looks like after the day changes and the teams are read again. Each
 * case waits for the first load, picks a team, changes what the backend answers and then starts
 * the next day.
 */
import { expect, it, vi } from 'vitest'
import { mountSetup } from '@/qv-base/testing/mount'
import { beginNextDay } from '@/qv-base/testing/nextDay'
import { answerWith } from '@/qvapp-vrz/testing/answerWith'
import { subAppHttp } from '@/vorenza/qv-base/http'
import { saveAuthConfig } from '@/vorenza/qv-base/utils/storage'
import { allTeams, useTeamColumn } from './teamColumn'

/**
 * Team 4 has the single member 40, so the expected sales ids tell which team is chosen.
 */
const team = (id: number) => ({ saleTeamId: id, name: `${id}组`, userSet: [{ saleId: id * 10 }] })

// The manager's role is not among the default `roles`, so nothing loads and undefined stands for
// the whole project. In the last row team 5 disappears and the choice falls back to the first
// entry, all teams, with 30 and 40.
it.each([
  ['the whole project of a manager', 'XSJL', [], undefined, undefined],
  ["the leader's second team", 'TDJL', [], 4, [40]],
  ['all teams after the chosen one is gone', 'TDJL', [allTeams], 5, [30, 40]],
])('shows %s the next morning', async (_, currentRoleCode, presets, chosenId, saleIds) => {
  saveAuthConfig({ user: { currentEstateId: 'e1', currentRoleCode } as any })
  // Read by the answer function at each request, so reassigning it changes the next response.
  let teams = [team(3), team(4), team(5)]
  answerWith({ '/get-team-people': () => ({ team: teams }) })
  const { result: column } = mountSetup(() => useTeamColumn({ presets }))
  await vi.waitFor(() => expect(column.isReady).toBe(true))
  if (chosenId) column.current = column.entries.find(({ id }) => id === chosenId)

  teams = [team(3), team(4)]
  beginNextDay()
  await new Promise(done => setTimeout(done))
  expect(column.saleIds).toEqual(saleIds)
  expect(column.current).toEqual(presets[0] ?? (chosenId && { id: chosenId, label: '4组' }))
})

it("keeps a manager's team on a morning when the teams don't load", async () => {
  saveAuthConfig({ user: { currentEstateId: 'e1', currentRoleCode: 'XSJL' } as any })
  answerWith({ '/get-team-people': { team: [team(3), team(4)] } })
  const { result: column } = mountSetup(() => useTeamColumn({ roles: ['XSJL'], presets: [allTeams] }))
  await vi.waitFor(() => expect(column.isReady).toBe(true))
  // Entry 0 is the preset and 1 is team 3, which makes this team 4.
  column.current = column.entries[2]

  const request = vi.spyOn(subAppHttp, 'GET').mockResolvedValue({ code: '-98', msg: '网络错误', data: {} })
  beginNextDay()
  await vi.waitFor(() => expect(request).toHaveBeenCalled())
  // The request has only been sent at this point; the pause lets its failure be handled, so that a
  // wrongly cleared list would show.
  await new Promise(done => setTimeout(done))
  expect([column.saleIds, column.entries.length]).toEqual([[40], 3])
})
