/*
 * Checks the chooser's search against a fake backend: answers in the wrong order, a search cleared
 * while running, a failing search, and the way from a search hit to the colleague's node in the
 * tree.
 */
import { expect, it, onTestFinished } from 'vitest'
import { useBackend } from '@/qv-base/testing/backend'
import { useMemberChooser } from './useMemberChooser'

it('shows the colleagues of the newest search, and none of a search that was cleared', async () => {
  // One function per request, in the order they were sent, so that a test decides when each is
  // answered.
  const answers: ((name: string) => void)[] = []
  const backend = useBackend({
    'GET /saas/contacts/search': () =>
      new Promise(answer => answers.push(name => answer({ data: { users: [{ name }] } }))),
  })
  onTestFinished(backend.end)
  const chooser = useMemberChooser()
  const first = chooser.inputSearch('林')
  const second = chooser.inputSearch('许')
  await expect.poll(() => answers.length).toBe(2)
  answers[1]('许诺')
  await second
  // The first search is answered last, and its result must not replace the newer one.
  answers[0]('林晓')
  await first
  expect(chooser.results.data).toMatchObject([{ user: { name: '许诺' } }])

  const cleared = chooser.inputSearch('周')
  // Clearing the field while the request is open leaves an empty list, even after the answer
  // arrives.
  chooser.keyword.value = ''
  await expect.poll(() => answers.length).toBe(3)
  answers[2]('周舟')
  await cleared
  expect([chooser.results.data, chooser.results.loading]).toEqual([[], false])
})

it('keeps the colleagues that were found when the next search fails', async () => {
  const backend = useBackend({ 'GET /saas/contacts/search': { data: { users: [{ name: '许诺' }] } } })
  onTestFinished(backend.end)
  const chooser = useMemberChooser()
  await chooser.inputSearch('许')
  backend.answers['GET /saas/contacts/search'] = { code: '500', msg: '忙' }
  await chooser.inputSearch('林')
  // The status stays `ready` with the earlier hit; the failure shows only as a toast.
  expect(chooser.results).toMatchObject({ status: 'ready', data: [{ user: { name: '许诺' } }] })
  expect(backend.toasts).toEqual(['忙'])
})

it('chooses the colleague that was found, not the department of the same id', async () => {
  // The team and the person searched for both have id 7, so a lookup by id alone would choose the
  // team, and with it the colleague below it.
  const person = (id: string, name: string) => ({ id, type: 'user', user: { id, name, imAccId: `im${id}` } })
  const team = { id: '7', type: 'org', org: { name: '一组' }, subNodes: [person('8', '林晓')] }
  const backend = useBackend({
    'GET /saas/contacts/org/staff-tree': { data: { type: 'org', subNodes: [team, person('7', '许诺')] } },
    'GET /saas/contacts/search': { data: { users: [person('7', '许诺').user] } },
  })
  onTestFinished(backend.end)
  const chooser = useMemberChooser()
  chooser.open('', 0)
  await expect.poll(() => chooser.tree.status).toBe('ready')
  await chooser.inputSearch('许诺')
  // The hit comes from the search and is not itself a node of the tree.
  chooser.chooseItem(chooser.results.data![0])
  expect(chooser.entries().map(({ name }) => name)).toEqual(['许诺'])
})
