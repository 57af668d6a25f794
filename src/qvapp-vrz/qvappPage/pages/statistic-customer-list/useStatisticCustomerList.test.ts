/*
 * Checks that tags saved in one place reach the cards of the statistics list, so that the next
 * choice starts from the current ones. The same customer is shown in the list and in the search
 * layer, and the tags are saved either there or on another page.
 */
import { expect, it, onTestFinished, vi } from 'vitest'
import { events } from '@/platform/events'
import { hidePage, showPage } from '@/platform/pages/stack'
import { mountSetup } from '@/qv-base/testing/mount'
import { answerWith } from '@/qvapp-vrz/testing/answerWith'
import { saveAuthConfig } from '@/vorenza/qv-base/utils/storage'
import { useStatisticCustomerList } from './useStatisticCustomerList'

const groups = (...tagNames: string[]) => [
  { tagName: '关注', childrenTags: tagNames.map(tagName => ({ tagId: tagName, tagName })) },
]

it.each(['the search', 'the page of the customer'])(
  'the next choice of tags starts from those that were saved in %s',
  async place => {
    // Has to come before mounting, because the role is read once during setup.
    saveAuthConfig({ user: { currentRoleCode: 'ZYGW' } as any })
    // Plays the stored customer. The answers copy it when asked, so a later change shows only
    // after a new request.
    const customer = { oppId: '5', cusId: '6', tagList: groups('学区') }
    const customers = () => ({ data: [{ ...customer }], totalPages: 1, totalRecords: 1 })
    answerWith({
      '/statistics-customers': customers,
      '/single-info': () => ({ ...customer }),
      '/tag-tree': [],
    })
    onTestFinished(() => void vi.restoreAllMocks())
    // The getter returns this same object each time, so the list is not reset during the test.
    const query = {}
    const { page, result } = mountSetup(() => useStatisticCustomerList(() => query, {}, false))
    const { list, search, actions } = result
    search.open('all')
    search.keyword.value = '林'
    await search.search()
    // Both lists must hold the customer before the tags change.
    await expect.poll(() => [list.record.list.length, search.list.record.list.length]).toEqual([1, 1])

    customer.tagList = groups('学区', '地铁')
    if (place === 'the search') {
      await actions.run('bq', search.list.record.list[0])
      await actions.answers.saveTags(customer.tagList)
    } else {
      // The change is announced while this page is hidden, so the new tags have to arrive once it
      // shows again.
      hidePage(page)
      events.emit('customerCluesDetailNewIndexRefreshHandle', { type: 'saveTag', oppId: '5', cusId: '6' })
      showPage(page)
    }
    await vi.waitFor(() => expect(list.record.list[0].tagList).toEqual(customer.tagList))
  },
)
