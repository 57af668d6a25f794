/*
 * Taps reminders through `openTodoLink`, with page opening and toasts replaced, and checks the
 * address that opens and the mark left for the list. The marks are kept in storage, so it is
 * cleared before each test together with the recorded calls.
 */
import { afterAll, beforeEach, describe, expect, it, vi } from 'vitest'
import { standIn } from '@/platform/phone'
import { storage } from '@/platform/storage'
import { openTodoLink, takeTodoRefreshMarker } from './todo-link-strategy'

const openPage = vi.fn(async (_url: string) => ({ ok: true }))
const showToast = vi.fn()
const putBack = [standIn('pages', { openPage }), standIn('dialogs', { showToast })]
afterAll(() => putBack.forEach(back => back()))

const list = '/qvapp-customer/customer/index'
const open = (linkCode: string, params?: object | string, manage = false) =>
  openTodoLink({
    item: { id: '31', linkCode, params },
    cardInfo: { id: '1001', vorId: '1001' },
    manage,
    sourcePage: list,
  })

beforeEach(() => {
  storage.clear()
  openPage.mockClear()
  showToast.mockClear()
})

describe('a tapped reminder', () => {
  // The last row has a code without a strategy and parameters that are not JSON. They become an
  // empty object, hence `%7B%7D`, and the customer's own page opens.
  it.each([
    ['customer_intent_pending_confirm', undefined, '/qvapp-customer/intent/index?id=1001'],
    ['aivoice_visit_new', { customerId: '2001' }, '/qvapp-aicard/customer-list/index?cusId=2001&type=bind'],
    [
      'departure_follow_content_new',
      '{"contentId":"5"}',
      '/qvapp-super-info/super-info/preview?contentId=5&vorId=1001&todoId=31',
    ],
    [
      'panke_cus_event_new',
      { eventRecordId: '8' },
      '/qvapp-beta/collect-cus-info/index?eventRecordId=8&isMaster=0',
    ],
    [
      'something_new',
      'no json',
      '/qvapp-customer/detail/index?id=1001&todoLinkCode=something_new&todoId=31&todoParams=%7B%7D',
    ],
  ])('%s', async (linkCode, params, url) => {
    expect(await open(linkCode, params)).toBe(true)
    expect(openPage).toHaveBeenCalledExactlyOnceWith(url)
  })

  it('opens a finished message to be read only', async () => {
    // `true` counts as 1 and so as finished. There is no item id or card here, and the address
    // leaves out what is undefined.
    const item = { linkCode: 'departure_follow_content_new', params: { contentId: '5' }, status: true }
    await openTodoLink({ item })
    expect(openPage.mock.lastCall![0]).toBe('/qvapp-super-info/super-info/preview?contentId=5&isDone=1')
  })

  it('says what is missing and opens nothing', async () => {
    expect(await open('departure_follow_content_new', '')).toBe(true)
    expect(showToast).toHaveBeenCalledWith('暂无可发送内容')
    expect(openPage).not.toHaveBeenCalled()
  })

  it('leads managers to the form as managers', async () => {
    await open('panke_cus_event_new', { eventRecordId: '8' }, true)
    expect(openPage.mock.lastCall![0]).toContain('isMaster=1')
  })
})

describe('the mark that it leaves for its list', () => {
  it('waits for a list that holds the customer, and is taken once', async () => {
    await open('memo_reminder', { visitId: '6001' })
    // Other ids leave the mark in place, and the number 1001 matches the text `1001`. The last
    // call names no ids, so its null shows that the mark is gone.
    expect(takeTodoRefreshMarker(list, ['1002', ' '])).toBeNull()
    expect(takeTodoRefreshMarker(list, [1001])).toMatchObject({ id: '1001', todoId: '31', visitId: '6001' })
    expect(takeTodoRefreshMarker(list)).toBeNull()
  })

  it('goes when the page does not open, and a damaged record does no harm', async () => {
    openPage.mockResolvedValueOnce({ ok: false })
    await open('memo_reminder')
    expect(takeTodoRefreshMarker(list)).toBeNull()
    // The next mark has to be written over a record that cannot be read.
    storage.set('_QV_CUSTOMER_TODO_REFRESH_MARKERS', 'damaged')
    await open('memo_reminder')
    expect(takeTodoRefreshMarker(list)).toMatchObject({ id: '1001' })
  })
})
