import { describe, expect, it } from 'vitest'
import { effectScope } from 'vue'
import { dropNullRecords } from '@/qv-base/http/dataOf'
import { renewShown } from './renewShown'
import { usePagedList, type ListPage, type ListQuery, type PagedRecord } from './usePagedList'

interface Row {
  id: number
  name?: string
}
const rows = (from: number, count: number): Row[] =>
  Array.from({ length: count }, (_, at) => ({ id: from + at }))
const ids = (list: Row[]) => list.map(row => row.id)

/** A server with `count` rows that answers by pages and remembers what it was asked. */
function serverOf(count: number) {
  const server = {
    rows: rows(1, count),
    asked: [] as ListQuery<Record<string, any>>[],
    fails: 0,
    // The query is logged before the request can fail, so failed attempts appear in the log too.
    // While fails is above zero each request uses up one of them and throws. The rows are cloned
    // so that a change made in the list can't reach the server's own rows, which the tests compare
    // with.
    async load(query: ListQuery<Record<string, any>>) {
      server.asked.push(query)
      if (server.fails && server.fails--) throw { code: '500', msg: '系统繁忙' }
      const { page, size } = query
      const content = structuredClone(server.rows.slice((page - 1) * size, page * size))
      return { content, totalPages: Math.ceil(server.rows.length / size), total: server.rows.length }
    },
  }
  return server
}
const pagesAsked = (server: ReturnType<typeof serverOf>) => server.asked.map(query => query.page)

/** Requests that are answered by hand, in any order. */
function held() {
  // Requests stand here in the order they were made. A test picks one by its position, or takes
  // the oldest with shift, and settles it by calling its answer.
  const waiting: { query: any; answer: (page: unknown) => void }[] = []
  return { waiting, load: (query: any) => new Promise<any>(answer => waiting.push({ query, answer })) }
}
/**
 * A timer fires only after the promise callbacks already queued have run, so work that the list
 * goes on with by itself gets its turn before the check.
 */
const settled = () => new Promise(done => setTimeout(done))

describe('usePagedList', () => {
  it('loads page after page and knows the end', async () => {
    const server = serverOf(25)
    const record = usePagedList<Row>(server.load, { params: { estateId: '7' } })
    await record.reset()
    expect(record).toMatchObject({
      loading: false,
      isCompleted: false,
      total: 25,
      params: { page: 1, size: 10 },
    })
    // Two calls at the same time must share one request for page 2. The third call brings the 5
    // rows of page 3, and a fourth finds the end and asks for nothing, which is why the log holds
    // just pages 1, 2 and 3.
    await Promise.all([record.loadMore(), record.loadMore()])
    await record.loadMore()
    expect(record.isCompleted).toBe(true)
    expect(await record.loadMore()).toBe(false)
    expect(ids(record.list)).toEqual(ids(rows(1, 25)))
    expect(server.asked).toEqual([1, 2, 3].map(page => ({ page, size: 10, estateId: '7' })))
  })

  it.each([
    ['by the list', (page: unknown) => page],
    ['by the HTTP layer', dropNullRecords],
  ])('still counts null rows as part of the page when they are dropped %s', async (_, receive) => {
    // There are no counts here, so a page shorter than 2 would mean the end. Page 1 keeps one row
    // and page 2 none once the nulls are gone; if only the remaining rows counted, the list would
    // stop before it reached id 3.
    const pages = [[{ id: 1 }, null], [null, null], [{ id: 3 }]]
    const load = async ({ page }: { page: number }) => receive({ content: pages[page - 1] })
    const record = usePagedList<Row>(load as () => Promise<ListPage<Row>>, { size: 2 })
    await record.reset()
    await record.loadMore()
    expect(ids(record.list)).toEqual([1, 3])
    expect(record.isCompleted).toBe(true)
  })

  it('asks a failed page again and keeps the rows', async () => {
    const server = serverOf(25)
    const record = usePagedList<Row>(server.load)
    await record.reset()
    server.fails = 1
    expect(await record.loadMore()).toBe(false)
    // The page in params moves on only with an answer. It still reads 1 after the failure, so the
    // retry asks for page 2 again instead of skipping to 3.
    expect(record).toMatchObject({ error: '系统繁忙', loading: false, params: { page: 1 } })
    expect(record.list).toHaveLength(10)
    expect(await record.retry()).toBe(true)
    expect(record.error).toBe('')
    expect(record.list).toHaveLength(20)
    expect(pagesAsked(server)).toEqual([1, 2, 2])
  })

  it('drops the answer to an earlier query, also when it comes last', async () => {
    const { waiting, load } = held()
    const record = usePagedList<Row>(load)
    const first = record.reset({ tab: 'a' })
    const second = record.reset({ tab: 'b' })
    waiting[1].answer({ content: rows(50, 1), totalPages: 1 })
    expect(await second).toBe(true)
    waiting[0].answer({ content: rows(1, 10), totalPages: 9 })
    expect(await first).toBe(false)
    expect(ids(record.list)).toEqual([50])
    expect(record).toMatchObject({ isCompleted: true, loading: false, params: { tab: 'b' } })
  })

  it('replaces the query of the last reset and keeps the fixed one', async () => {
    const server = serverOf(1)
    const record = usePagedList(server.load, { params: () => ({ estateId: '7' }) })
    await record.reset({ keyword: '林' })
    await record.reset({ level: 'A' })
    await record.reset()
    // The first request is left out of the comparison. The second one has lost the keyword, as a
    // new query replaces the old one whole, and the reset without an argument repeats level A. The
    // fixed estateId is in both.
    expect(server.asked.slice(1)).toEqual(Array(2).fill({ page: 1, size: 10, estateId: '7', level: 'A' }))
  })

  it('refreshes in place: rows stay until the answer, and when it fails', async () => {
    const server = serverOf(12)
    const record = usePagedList<Row>(server.load)
    await record.reset()
    server.fails = 1
    expect(await record.refresh()).toBe(false)
    expect(record.list).toHaveLength(10)
    server.rows = rows(90, 2)
    // Retry repeats what failed, here the refresh, and not a next page. The 10 old rows stay until
    // the answer with ids 90 and 91 replaces them.
    const again = record.retry()
    expect(record.list).toHaveLength(10)
    await again
    expect(ids(record.list)).toEqual([90, 91])
  })

  it.each([
    ['in order', [0, 1]],
    ['the other way round', [1, 0]],
  ])('shows the later of two renewals that are answered %s', async (_, order) => {
    const { waiting, load } = held()
    const record = usePagedList<Row>(load)
    const opened = record.reset()
    waiting.shift()!.answer({ content: rows(1, 1), totalPages: 1 })
    await opened
    const renewals = [record.renew(0, 0), record.renew(0, 0)]
    for (const at of order) {
      // Position 0 is the renewal that was asked for first. Its answer must not win even when it
      // arrives last, so both orders end with the name "later".
      waiting[at].answer({ content: [{ id: 1, name: ['earlier', 'later'][at] }], totalPages: 1 })
      await renewals[at]
    }
    expect(record.list).toEqual([{ id: 1, name: 'later' }])
  })

  it('rebuilds as many pages as are shown and stops at the last one of the server', async () => {
    const server = serverOf(40)
    const record = usePagedList<Row>(server.load)
    await record.reset()
    await record.loadMore()
    await record.loadMore()
    // The failed rebuild must leave all 30 rows as they were. For the second one the server has
    // shrunk to 14 rows, which are two pages, so page 3 is not asked for although three pages were
    // on show.
    server.fails = 1
    expect(await record.rebuild()).toBe(false)
    expect(record.list).toHaveLength(30)
    server.rows = rows(101, 14)
    server.asked = []
    expect(await record.rebuild()).toBe(true)
    expect(ids(record.list)).toEqual(ids(rows(101, 14)))
    expect(record).toMatchObject({ isCompleted: true, params: { page: 2 } })
    expect(pagesAsked(server)).toEqual([1, 2])
  })

  it('loads the next page after a rebuild during which the end was reached', async () => {
    const server = serverOf(40)
    const record = usePagedList<Row>(server.load)
    await record.reset()
    const rebuilt = record.rebuild()
    // This call is turned away while the rebuild runs, but it isn't forgotten: the list reaches 20
    // rows afterwards without another call.
    expect(await record.loadMore()).toBe(false)
    await rebuilt
    await settled()
    expect(record.list).toHaveLength(20)
  })

  it('skips no row after one was removed, and shows none twice after one was added', async () => {
    const server = serverOf(30)
    const record = usePagedList<Row>(server.load)
    await record.reset()
    // Once id 4 is gone, id 11 moves up to the last place of the server's page 1, and page 2
    // starts at id 12. Asking only for page 2 would therefore lose id 11. The key is given as a
    // string here and still matches the numeric id.
    server.rows.splice(3, 1)
    expect(record.remove('4')).toBe(true)
    await record.loadMore()
    await record.loadMore()
    expect(ids(record.list)).toEqual(ids(server.rows).slice(0, record.list.length))
    // A row added on top pushes the others down, so the next page begins with one that is already
    // on show. It must not appear twice. The new id 0 itself stays out, as it lies above what was
    // loaded.
    server.rows.unshift({ id: 0 })
    while (!record.isCompleted) await record.loadMore()
    expect(ids(record.list)).toEqual(ids(server.rows).slice(1))
  })

  it.each([
    ['before the next page loads', 100, 0],
    ['while the next page loads', 100, 1],
    ['while the last page loads', 38, 1],
  ])('skips no row when changed ones leave the list %s', async (_, count, request) => {
    const server = serverOf(count)
    function finishEight() {
      // Ids 3 to 10 leave the server but stay in the list under a new name. With 20 in a page,
      // page 2 then starts at id 29 instead of 21, so ids 21 to 28 would be skipped. With 38 rows
      // that page is also the last one, and nothing after it could make up for the loss.
      server.rows.splice(2, 8)
      for (const { id } of rows(3, 8)) record.update({ id, name: '已完成' })
    }
    const record = usePagedList<Row>(
      query => {
        if (request && server.asked.length === request) finishEight()
        return server.load(query)
      },
      { size: 20 },
    )
    await record.reset()
    record.update({ id: 1, name: '林晓' })
    if (!request) finishEight()
    while (!record.isCompleted) await record.loadMore()
    // Sets are compared because only completeness matters here, not the order in which the missed
    // rows come in.
    expect(new Set(ids(record.list))).toEqual(new Set(ids(rows(1, count))))
  })

  it('goes on after rows were changed during two requests for the next page', async () => {
    const server = serverOf(40)
    const record = usePagedList<Row>(query => {
      // The length is the number of requests made before this one, so it picks a different row
      // each time. It also bounds the changes: after four requests none is made, and the list must
      // then get on to the end.
      if (query.page === 2 && server.asked.length < 4)
        record.update({ id: server.asked.length, name: '林晓' })
      return server.load(query)
    })
    await record.reset()
    while (!record.isCompleted) await record.loadMore()
    expect(ids(record.list)).toEqual(ids(rows(1, 40)))
  })

  it('shows no row twice that moved down while the pages were loaded again', async () => {
    const server = serverOf(30)
    const record = usePagedList<Row>(query => {
      // The third request overall is page 1 of the rebuild, the fourth is page 2. The new row
      // arrives between them, so page 1 brings ids 1 to 10 and page 2 ids 10 to 19. Id 10 may show
      // only once, which leaves 19 rows.
      if (server.asked.length === 3) server.rows.unshift({ id: 0 })
      return server.load(query)
    })
    await record.reset()
    await record.loadMore()
    await record.rebuild()
    expect(ids(record.list)).toEqual(ids(rows(1, 19)))
  })

  it('skips no row when others had left above those that were renewed', async () => {
    const server = serverOf(100)
    const record = usePagedList<Row>(server.load)
    while (record.list.length < 50) await (record.list.length ? record.loadMore() : record.reset())
    // Without ids 1 to 8, page 5 of the server holds ids 49 to 58, while the list has 41 to 50 in
    // those places. Putting that page in as it comes would lose ids 41 to 48. The total drops from
    // 100 to 92 with the renewal.
    server.rows.splice(0, 8)
    await record.renew(42, 44)
    expect(record.total).toBe(92)
    while (!record.isCompleted) await record.loadMore()
    expect(ids(record.list)).toEqual(ids(rows(1, 100)))
  })

  it.each(['refresh', 'rebuild'] as const)('leaves out a row that was removed during a %s', async load => {
    const server = serverOf(30)
    const record = usePagedList<Row>(server.load)
    await record.reset()
    await record.loadMore()
    const loaded = record[load]()
    server.rows.splice(3, 1)
    // The load has already begun, so an answer cut before the removal can still contain id 4, and
    // it must not bring the row back.
    record.remove(4)
    expect(await loaded).toBe(true)
    // The length is left open. What counts is that the rows on show match the start of the
    // server's list without a gap.
    expect(ids(record.list)).toEqual(ids(server.rows).slice(0, record.list.length))
  })

  const update = (record: PagedRecord<Row>) => record.update({ id: 2, name: '林晓' })
  const replace = (record: PagedRecord<Row>) => record.replace('2', ({ id }) => ({ id, name: '林晓' }))
  it.each([
    ['an update', 'refresh', update, (record: PagedRecord<Row>) => record.refresh()],
    ['a replacement', 'refresh', replace, (record: PagedRecord<Row>) => record.refresh()],
    ['an update', 'renewal', update, (record: PagedRecord<Row>) => record.renew(0, 1)],
    ['a replacement', 'renewal', replace, (record: PagedRecord<Row>) => record.renew(0, 1)],
  ])('keeps %s that was made during a %s', async (_, __, change, reload) => {
    const { waiting, load } = held()
    const record = usePagedList<Row>(load)
    void record.reset()
    waiting.shift()!.answer({ content: rows(1, 2), totalPages: 1 })
    await settled()
    const reloaded = reload(record)
    // The change comes after the request was sent, so the answer holds row 2 without its name. The
    // newer local change has to outlive it, while row 1 is taken as the server sent it.
    change(record)
    waiting.shift()!.answer({ content: rows(1, 2), totalPages: 1 })
    await reloaded
    expect(record.list).toEqual([{ id: 1 }, { id: 2, name: '林晓' }])
  })

  it('updates one row and fills a list that became too short to scroll', async () => {
    const server = serverOf(15)
    const record = usePagedList<Row>(server.load)
    await record.reset()
    expect(record.update({ id: 2, name: '林晓' })).toBe(true)
    expect(record.list[1]).toEqual({ id: 2, name: '林晓' })
    expect(record.update({ id: 99 })).toBe(false)
    server.rows.splice(0, 1)
    // Nine rows remain, and nobody calls loadMore. The list has to fetch again by itself, as a
    // list too short to scroll would never ask for more; ids 2 to 11 are on show afterwards.
    record.remove(1)
    await settled()
    expect(ids(record.list)).toEqual(ids(rows(2, 10)))
  })

  // The numbers are the expected requests and rows. A full page without counts needs one more
  // request to find the end. When a total is given, a page of 6 where 10 were asked for doesn't
  // end the list; 6, 6 and 4 rows reach the total of 16. For the repeated page, requests 3 and 4
  // bring nothing new and the list gives up there. An error of null beside content is still a
  // page, not a failure.
  it.each([
    ['a short page without counts', [{ content: rows(1, 9) }], 1, 9],
    ['a full page without counts', [{ content: rows(1, 10) }, { content: [] }], 2, 10],
    ['no pages at all', [{ content: [], totalPages: 0 }], 1, 0],
    ['a total', [{ content: rows(1, 10), total: 10 }], 1, 10],
    [
      'a total, with shorter pages than asked for',
      [1, 7, 13].map(from => ({ content: rows(from, from < 13 ? 6 : 4), total: 16 })),
      3,
      16,
    ],
    [
      'a last page that the server repeats',
      [{ content: rows(1, 10) }, ...Array(9).fill({ content: rows(11, 10) })],
      4,
      20,
    ],
    [
      'hasMore',
      [
        { content: rows(1, 3), hasMore: true },
        { content: rows(4, 3), hasMore: false },
      ],
      2,
      6,
    ],
    [
      'a cursor that never moves',
      Array(3).fill({ content: rows(1, 3), hasMore: true, cursor: { cursorId: null } }),
      2,
      3,
    ],
    ['a page with fields of a service answer', [{ content: rows(1, 2), error: null, data: null }], 1, 2],
    ['what serviceGet answers', [{ error: undefined, data: { content: rows(1, 2) }, result: {} }], 1, 2],
  ])('ends by %s', async (_, answers, calls, length) => {
    let call = 0
    const record = usePagedList<Row>(async () => answers[call++] as any)
    await record.reset()
    while (!record.isCompleted) await record.loadMore()
    expect([call, record.list.length]).toEqual([calls, length])
    // The same answers are played again from the start, so a rebuild must arrive at the same
    // number of rows.
    call = 0
    await record.rebuild()
    expect(record.list).toHaveLength(length)
  })

  it('hands a cursor back and takes an error answer for a failure', async () => {
    const cursors: unknown[] = []
    let error: unknown
    const record = usePagedList<Row>(async query => {
      cursors.push(query.cursor)
      return error
        ? { error }
        : { data: { content: rows(query.page, 1), hasMore: true, cursor: `c${query.page}` } }
    })
    await record.reset()
    error = { msg: '没有权限' }
    await record.loadMore()
    expect(record.error).toBe('没有权限')
    error = undefined
    await record.loadMore()
    await record.reset()
    // The failed request used up no cursor, so c1 is sent twice. A reset starts without one,
    // because a cursor belongs to the run of pages it came from.
    expect(cursors).toEqual([undefined, 'c1', 'c1', undefined])
  })

  it('keeps rows apart that share their key within a page', async () => {
    const record = usePagedList<Row>(async ({ page }) => ({
      content: [{ id: 1 }, { id: 1 }],
      totalPages: 2,
      page,
    }))
    await record.reset()
    await record.loadMore()
    // Normally a key that comes again on a later page is left out. Here it isn't unique even
    // within one page, so it can't tell a repeat from another row, and all four stay.
    expect(record.list).toHaveLength(4)
  })
})

describe('a list whose page shows again', () => {
  const shows = (from: number, to: number) => ({ rowsOnShow: (): [number, number] => [from, to] })
  async function open(pages: number, size = 10) {
    const server = serverOf(100)
    // The list asks for its default of 10, but the server answers with pages of the given size.
    // Row 32, counted from 0, would be on page 4 by tens; with 8 in each page that one ends at row
    // 31, so the page to renew must follow from what really came.
    const record = usePagedList<Row>(query => server.load({ ...query, size }))
    await record.reset()
    while (record.list.length < pages * size) await record.loadMore()
    server.asked = []
    return { server, record }
  }

  it.each([8, 10, 16])('renews the rows on the screen only, also with %i in each page', async size => {
    const { server, record } = await open(5, size)
    server.rows[33] = { id: 34, name: '林晓' }
    await renewShown(record, shows(32, 36))
    expect([pagesAsked(server), record.list[33].name]).toEqual([[Math.ceil(33 / size)], '林晓'])
  })

  it('leaves out a row that was on the screen and is gone', async () => {
    const { server, record } = await open(7)
    server.rows.splice(33, 1)
    await renewShown(record, shows(32, 36))
    // The list keeps its 70 rows: id 34 is gone and id 71 has moved in at the end.
    expect(ids(record.list)).toEqual(ids(server.rows).slice(0, 70))
  })

  it.each([
    ['as the page shows', 0],
    ['while they are asked for', 5],
  ])('renews the rows on the screen also when the next page begins to load %s', async (_, delay) => {
    const { server, record } = await open(4)
    const { load } = server
    // The list looks up server.load at each request, so replacing it here takes effect. Answers
    // now take 10 ms, and a delay of 5 ms lets the next page start while the renewal is still
    // waiting for its own.
    server.load = async query => {
      await new Promise(done => setTimeout(done, 10))
      return load(query)
    }
    server.rows[13] = { id: 14, name: '林晓' }
    const renewal = renewShown(record, shows(12, 16))
    if (delay) await new Promise(done => setTimeout(done, delay))
    await Promise.all([record.loadMore(), renewal])
    expect([record.list[13].name, ids(record.list)]).toEqual(['林晓', ids(rows(1, 50))])
  })

  it('stops waiting for the next page when its own page is closed', async () => {
    const server = held()
    const scope = effectScope()
    const record = scope.run(() => usePagedList<Row>(server.load))!
    const answer = () => server.waiting.shift()!.answer({ content: rows(1, 10), totalPages: 9 })
    void record.reset()
    answer()
    await settled()
    const renewal = record.renew(0, 5)
    void record.loadMore()
    // Stopping the scope does what closing the page would do. Both requests are answered only
    // after that, and the renewal must still settle, with false, instead of waiting for ever.
    scope.stop()
    answer()
    answer()
    expect(await renewal).toBe(false)
  })

  it('leaves the list to a load that begins meanwhile', async () => {
    const { server, record } = await open(4)
    const renewal = renewShown(record, shows(12, 16))
    await new Promise(done => setTimeout(done))
    await Promise.all([renewal, record.rebuild()])
    // The first 2 is the renewal's request for rows 12 to 16. Pages 1 to 4 belong to the rebuild,
    // and the renewal asks for nothing more after it.
    expect(pagesAsked(server)).toEqual([2, 1, 2, 3, 4])
  })

  it('starts the first load at once, so that no empty view shows before it', () => {
    const record = usePagedList<Row>(serverOf(25).load)
    void renewShown(record, shows(0, 0))
    // There is no await before this check: loading must be true as soon as the call returns.
    expect(record.loading).toBe(true)
  })

  it('loads what is missing, but not twice', async () => {
    const server = serverOf(25)
    const record = usePagedList<Row>(server.load)
    server.fails = 1
    // In each round two calls at the same time share one request. The first round fails, the
    // second asks for page 1 again and clears the error.
    for (let show = 0; show < 2; show++)
      await Promise.all([renewShown(record, shows(0, 0)), renewShown(record, shows(0, 0))])
    expect([record.list.length, record.error, pagesAsked(server)]).toEqual([10, '', [1, 1]])
  })
})
