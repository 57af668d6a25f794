/*
 * Checks how `useHouseDeals` opens an application under review: the kind in the detail answer
 * selects the page, and an answer that comes too late opens nothing. Server answers are faked by
 * path, and `openPage` is a mock, so its calls show where the user would have gone.
 */
import { expect, it, vi } from 'vitest'
import { nextTick, reactive } from 'vue'
import { openPage } from '@/platform/pages'
import { mountSetup } from '@/qv-base/testing/mount'
import { answerWith } from '@/qvapp-vrz/testing/answerWith'
import { useHouseDeals } from './useHouseDeals'

vi.mock('@/platform/pages', async original => ({ ...(await original()), openPage: vi.fn() }))

it.each([
  [40, 'pre-unocss'],
  [50, 'detail-unocss'],
])('opens an application of kind %d on its own page', async (detailApplyType, page) => {
  // State 3 together with the role `ZYGW` is what makes the composable ask for an application at
  // all.
  answerWith({ '/auditing-apply': '7', '/app/detail': { detailApplyType } })
  const houseBasicInfo = { houseId: 'h', saleStatus: 3 }
  const deals = useHouseDeals({ show: true, houseBasicInfo, currentRoleCode: 'ZYGW', saleHouseRef: [] })
  await vi.waitFor(() => expect(deals.applyId.value).toBe('7'))
  await deals.openApplication()
  expect(openPage).toHaveBeenLastCalledWith(expect.stringMatching(`/${page}\\?applyId=7$`))
})

it.each(['the popup was closed', 'a related house was opened'])(
  'opens no application when its answer comes after %s',
  async change => {
    // The faked detail request replaces this with its own resolver, which lets the test choose
    // when the answer lands.
    let answer = () => {}
    answerWith({
      '/auditing-apply': '7',
      '/app/detail': () => new Promise<object>(done => (answer = () => done({ detailApplyType: 50 }))),
    })
    const house = (houseId: string) => ({ houseId, saleStatus: 3 })
    const props = reactive({
      show: true,
      houseBasicInfo: house('103'),
      currentRoleCode: 'ZYGW',
      saleHouseRef: [],
    })
    // Mounting gives the composable a component to live in, so that unmounting can end it.
    const { result: deals, unmount } = mountSetup(() => useHouseDeals(props))
    await vi.waitFor(() => expect(deals.applyId.value).toBe('7'))
    // Calls from the tests above would otherwise count against the final expectation.
    vi.mocked(openPage).mockClear()
    const opened = deals.openApplication()
    if (change === 'the popup was closed') unmount()
    else props.houseBasicInfo = house('104')
    // The watcher on the house runs before this resolves, so the old house is already outdated
    // when the answer arrives.
    await nextTick()
    answer()
    await opened
    expect(openPage).not.toHaveBeenCalled()
  },
)
