import { afterEach, beforeEach, expect, it, onTestFinished, vi } from 'vitest'
import { effectScope } from 'vue'
import { standIn } from '@/platform/phone'
import { useBackend } from '@/qv-base/testing/backend'
import { mount } from '@/qv-base/testing/mount'
import { setEstateInfoSync } from '@/qv-base/utils/store'
import ChannelSession from './channel-session/index.page.vue'
import type { ClawChat } from './composables/useClawChat'
import { useClawCreditGuard } from './composables/useClawCreditGuard'
import { useClawFiles } from './composables/useClawFiles'
import { useFileDeletion } from './file/useFileDeletion'
import { menuPlace } from './history/menuPlace'
import { groupConversations, useClawConversations } from './history/useClawConversations'
import { useClawComposer } from './index/composables/useClawComposer'
import { buildOrgTree, orgSelection, searchOrgs, toggleOrg } from './template/orgTree'

let backend: ReturnType<typeof useBackend>
beforeEach(() => {
  backend = useBackend()
  setEstateInfoSync({ id: 'p1' })
})
afterEach(() => backend.end())

// Null credits count as none left, while a record without the field is an abnormal state, and null
// data means that the check itself failed.
it.each([
  [{ remaining: '12' }, []],
  [{ remaining: null }, ['积分不足，请充值后继续使用']],
  [{ remaining: -3 }, ['积分不足，请充值后继续使用']],
  [{}, ['积分状态异常，请稍后再试']],
  [null, ['积分校验失败，请稍后再试']],
])('guards the credits %j and refuses a second check meanwhile', async (data, toasts) => {
  backend.answers['GET /vorclaw/app/v2/credits/me'] = { data }
  const { ensureCreditAvailable } = useClawCreditGuard()
  // Both calls start before the answer is there. The second gets false without a toast, so
  // `toasts` holds just the message of the first.
  expect(await Promise.all([ensureCreditAvailable(), ensureCreditAvailable()])).toEqual([
    !toasts.length,
    false,
  ])
  expect(backend.toasts).toEqual(toasts)
})

it('reports a delete as done when only the reload fails', async () => {
  const restore = standIn('dialogs', { ask: async () => true })
  const browser = useClawFiles()
  browser.files = [{ id: 'f', name: 'a.pdf', isDirectory: false }]
  // The list request is the one that fails; the delete goes through.
  backend.answers['GET /vorclaw/app/v2/files'] = { code: 500, msg: '列表不可用' }
  await useFileDeletion(browser)(browser.files[0])
  restore()
  // The file leaves the list although no new list arrived, and the failure shows up in `error`
  // rather than as a toast.
  expect([backend.toasts, browser.files, browser.error]).toEqual([['删除成功'], [], '列表不可用'])
})

it('asks once about a file whose delete button is tapped twice', async () => {
  const ask = vi.fn(async () => true)
  const restore = standIn('dialogs', { ask })
  const browser = useClawFiles()
  const file = { id: 'f', name: 'a.pdf', isDirectory: false }
  const deleteFile = useFileDeletion(browser)
  // The second call starts while the first still waits for the dialog's answer.
  await Promise.all([deleteFile(file), deleteFile(file)])
  restore()
  expect(ask).toHaveBeenCalledTimes(1)
})

it('searches on through the pages until there is another hit', async () => {
  // Page 1 has one hit for 户型. `loadMore` finds none on page 2, goes on to page 3, where 户型说明
  // matches, and stops there, leaving page 4 as the next.
  const pages = [['价格表', '户型图'], ['合同'], ['户型说明'], ['海报']]
  backend.answers['GET /vorclaw/app/v2/files'] = ({ data }) => ({
    data: { items: pages[Number(data.page) - 1].map(name => ({ id: name, name })), total: 5 },
  })
  const browser = useClawFiles()
  await browser.loadFiles()
  browser.searchText = '户型'
  await browser.loadMore()
  expect(browser.filteredFiles.map(({ name }) => name)).toEqual(['户型图', '户型说明'])
  expect(browser.nextToken).toBe(4)
})

it('shows the newest search although an older one answers later', async () => {
  let answerFirst = () => {}
  const first = new Promise<void>(done => (answerFirst = done))
  // The answer uses the search text as conversation id, so the list tells which search it shows,
  // and that the spaces around 新 were trimmed.
  backend.answers['GET /vorclaw/app/v3/conversations'] = async ({ data }) => {
    if (data.titleLike === '旧') await first
    return { data: { items: [{ conversationId: data.titleLike }] } }
  }
  const list = useClawConversations()
  const older = list.loadConversations({ titleLike: '旧' })
  await list.loadConversations({ titleLike: ' 新 ' })
  // The old search is released after the new one has finished, so its result must be dropped.
  answerFirst()
  await older
  expect(list.allGroups).toMatchObject([{ items: [{ id: '新' }] }])
})

it('keeps a conversation deleted when an older list answers after the delete', async () => {
  const path = 'GET /vorclaw/app/v3/conversations'
  const answer = (...ids: string[]) => ({ data: { items: ids.map(conversationId => ({ conversationId })) } })
  backend.answers[path] = answer('a', 'b')
  const list = useClawConversations()
  await list.loadConversations()
  let answerOld = () => {}
  // This refresh was asked for before the delete, and its answer still contains 'a'. The wait for
  // two requests makes sure that `answerOld` has been set.
  backend.answers[path] = () => new Promise(done => (answerOld = () => done(answer('a', 'b'))))
  const refresh = list.loadConversations()
  await expect.poll(() => backend.requests.length).toBe(2)
  // Lists requested from here on no longer contain 'a', as on a server that has carried out the
  // delete.
  backend.answers[path] = answer('b')
  await list.deleteConversation({ id: 'a', text: '' })
  answerOld()
  await refresh
  await expect.poll(() => list.loading).toBe(false)
  expect(list.allGroups).toMatchObject([{ items: [{ id: 'b' }] }])
})

it('retries a failed refresh from the first page', async () => {
  const path = 'GET /vorclaw/app/v3/conversations'
  const page = { data: { items: [{ conversationId: 'c' }], nextCursor: 'next', hasMore: true } }
  const list = useClawConversations()
  // Loads a page that announces a next cursor, then fails a refresh. If the retry went on from
  // that cursor, 'c' would be taken for part of a second page.
  for (const answer of [page, { code: 500 }]) {
    backend.answers[path] = answer
    await list.loadConversations()
  }
  backend.answers[path] = page
  await list.retry()
  // One item shows that the retried page replaced the old list instead of adding to it.
  expect([list.error, list.allGroups[0].items.length]).toEqual(['', 1])
})

it('groups conversations by local midnight, newest first', () => {
  // Now is 09:00 on 2 January, and times without a zone are read as local. Entry 2, at midnight
  // sharp, is today's, and so is entry 3, which lies in the future. Entry 1 is a minute too early,
  // and the unreadable entry 0 goes last.
  const times = ['?', '2030-01-01T23:59:00', '2030-01-02T00:00:00', '2030-01-05T00:00:00']
  const groups = groupConversations(
    times.map((lastActivityAt, at) => ({ conversationId: String(at), lastActivityAt })),
    +new Date(2030, 0, 2, 9),
  )
  expect(groups.map(({ group, items }) => group + items.map(({ id }) => id))).toEqual(['今天3,2', '更早1,0'])
})

// For a tap at y 567 the menu starts above the finger, at 463; at y 200 it starts just below, at
// 208. Sideways it stays between 12 and 243, and a tap without coordinates still gets a place.
it.each([
  [{ x: 370, y: 567 }, '243px', '463px'],
  [{ x: 20, y: 200 }, '12px', '208px'],
  [{}, '243px', '108px'],
])('keeps the action menu for a tap at %j on screen', (tap, left, top) =>
  expect(menuPlace(tap)).toEqual({ left, top }),
)

// In the first row the number 1 ticks project '1' alone, so the organisation is 'part' and gives
// no `tenantId`. In the second the stored organisation ticks both projects.
it.each([
  [{ projects: [{ id: 1 }] }, 'part', { tenantId: '', estateName: '东湖' }],
  [{ regions: [{ id: 't' }] }, 'all', { tenantId: 't', estateId: '1', estateName: '东湖、西山' }],
])('replays the organisation choice %j', (stored, checkStatus, selection) => {
  const estates = [
    { estateId: '1', estateName: '东湖' },
    { estateId: '2', estateName: '西山' },
  ]
  const tree = buildOrgTree(
    [
      { tenantId: 't', tenantName: '集团', estates },
      { tenantId: 'u', estates: null },
    ],
    stored,
  )
  expect(tree).toMatchObject([{ checkStatus }, { checkStatus: 'none' }])
  expect(orgSelection(tree)).toMatchObject(selection)
  // The organisation's name has no 西, so only its matching project is left, and the organisation
  // without projects drops out.
  expect(searchOrgs(tree, '西')).toMatchObject([{ projects: [{ id: '2' }] }])
})

it('never chooses an organisation without projects', () => {
  const tree = buildOrgTree([{ tenantId: 'u', tenantName: '新公司' }])
  toggleOrg(tree[0])
  expect(orgSelection(tree).selectedOrgs).toEqual({ regions: [], projects: [] })
})

it.each([
  ['only opened', [], []],
  ['used to add a skill', ['b'], ['a', 'b']],
])('after a send during which the gallery was %s', async (_, added, left) => {
  const skill = (id: string) => ({ id, name: id, description: '', ownerType: '' })
  const sendMessage = async () => {
    // Stands for the gallery writing back its choice during the send. With nothing added, the list
    // is a new array with the same ids, which must still count as unchanged and be cleared. With
    // 'b' added, the whole new choice stays.
    composer.skills = ['a', ...added].map(skill)
    return true
  }
  const composer = useClawComposer({ history: {}, inputText: '你好', sendMessage } as unknown as ClawChat)
  composer.skills = [skill('a')]
  await composer.send()
  expect(composer.skills.map(({ id }) => id)).toEqual(left)
})

// Too many files are refused as a whole, whereas one file that is too large is left out and the
// others are uploaded.
it.each([
  [Array(8).fill(1), '每次最多发送 5 个文件', 0],
  [Array(5).fill(1), '附件已上传', 5],
  [[1, 1, 30 * 1024 * 1024], '聊天附件不能超过 20 MB，其他附件已上传', 2],
  [[0], '不能上传空文件', 0],
])('uploads chosen files of %j bytes only if they can be sent', async (sizes, toast, uploads) => {
  const picked = sizes.map((size, at) => ({ path: `/${at}.pdf`, name: `${at}.pdf`, size }))
  let id = 0
  const upload = async () => ({ data: { code: '0', data: { id: `f${id++}` } } })
  // Tries to send between the choice and the upload, which accounts for the first toast: a message
  // must not leave without its attachments.
  const chooseFiles = async ({ onChosen }: { onChosen(): void }) => {
    onChosen()
    await composer.send()
    return picked
  }
  const putBack = [standIn('files', { chooseFiles }), standIn('http', { upload })]
  const composer = useClawComposer({ history: {}, inputText: '请看附件' } as ClawChat)
  await composer.pickAttachments()
  putBack.forEach(put => put())
  // `id` counts the uploads made, so it shows that refused files never reached the server, not
  // merely that they are missing from the attachments.
  expect([backend.toasts, id, composer.attachments.length]).toEqual([
    ['附件上传中，请稍后', toast],
    uploads,
    uploads,
  ])
  expect(composer.uploads).toBe(0)
})

it('uploads no further attachments once the page has closed', async () => {
  const page = effectScope()
  // The page closes during the first upload, which still succeeds; the second file must not
  // follow.
  const upload = vi.fn(async () => (page.stop(), { data: { code: '0', data: { id: 'f' } } }))
  const picked = ['a.pdf', 'b.pdf'].map(name => ({ path: `/${name}`, name, size: 1 }))
  onTestFinished(standIn('files', { chooseFiles: async () => picked }))
  onTestFinished(standIn('http', { upload }))
  // Created inside the scope, the composer is tied to it, as it would be to a page's component.
  await page.run(() => useClawComposer({ history: {}, inputText: '' } as ClawChat))!.pickAttachments()
  expect(upload).toHaveBeenCalledOnce()
})

it('says that a channel is disabled, which only the channel list knows', async () => {
  const channels = 'GET /vorclaw/app/v2/channels'
  // The status request fails, so the message can only come from the `enabled` flag in the list.
  backend.answers[`${channels}/status`] = { code: 500 }
  backend.answers[channels] = { data: [{ channelId: 'ch', enabled: false }] }
  const { root, tap } = mount(ChannelSession)
  await expect.poll(() => root.textContent).toContain('微信暂不可用')

  // The sessions never arrive, so the new channel's name has to appear without waiting for them.
  backend.answers[`${channels}/sessions`] = () => new Promise(() => {})
  await tap('切换渠道')
  await tap('飞书')
  await expect.poll(() => root.querySelector('small')!.textContent).toBe('飞书')
})
