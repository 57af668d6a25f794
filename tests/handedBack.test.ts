/** A page hands a choice back to the page that opened it, although the app was loaded anew in between. */
import type { Request } from 'playwright-core'
import { afterAll, beforeAll, expect, it } from 'vitest'
import type { Account } from '../backend/tour'
import { openPhone, type Phone } from './phone'

/**
 * Empty until beforeAll has run. The cast hides that, so the table below may use a phone only
 * inside functions and never while it is being built.
 */
const phones = {} as Record<Account, Phone>
// One phone for each account serves all the cases of that account. A case therefore has to start
// with a visit of its own.
beforeAll(async () => {
  for (const as of ['consultant', 'manager'] as const) phones[as] = await openPhone({ as })
})
afterAll(() => Promise.all(Object.values(phones).map(phone => phone.close())))

const button = ({ top }: Phone, name: string) => top.getByRole('button', { name, exact: true })

interface Case {
  as: Account
  /** The opener, and its button for the page that is tested. */
  page: string
  /**
   * A string is the exact name of a button on the opener. A function is for an opener whose
   * control is found by label or by a pattern.
   */
  open: string | ((phone: Phone) => Promise<unknown>)
  /** May resolve to the choice as the opener shows it. */
  choose: (phone: Phone) => Promise<unknown>
  /** A request of the opener that has the choice. */
  sends?: string
}
const cases: Record<string, Case> = {
  'own tasks': {
    as: 'consultant',
    page: '/qvapp-follow/task/index',
    open: '筛选',
    // By now the tested page is on top, so the same name 筛选 means the button that applies the
    // filter, not the one that opened it.
    choose: async phone => {
      await phone.top.getByLabel('关键词').fill('回访')
      await button(phone, '筛选').tap()
    },
    sends: '"keyword":"回访"',
  },
  'project tasks': {
    as: 'manager',
    page: '/qvapp-follow/task/index',
    open: '筛选',
    // The address is that of the case above, but the manager's account gets another list, whose
    // request calls the field taskName.
    choose: async phone => {
      await phone.top.getByLabel('任务名称').fill('回访')
      await button(phone, '筛选').tap()
    },
    sends: '"taskName":"回访"',
  },
  "an employee's journey": {
    as: 'manager',
    page: '/qvapp-sales-center/pages/staff/detail/index?targetUserId=9001',
    open: '筛选',
    // Two buttons are called 确定: one closes the sheet, the other hands the filter back. Each is
    // looked up within its own container so that they cannot be mixed up.
    choose: async phone => {
      await phone.top.getByText('意向等级').tap()
      await phone.page.getByRole('dialog').getByText('A级').tap()
      await phone.page.getByRole('dialog').getByRole('button', { name: '确定' }).tap()
      await phone.top.locator('footer').getByRole('button', { name: '确定' }).tap()
    },
    sends: '"intentLevels":["A"]',
  },
  'follow-ups': {
    as: 'consultant',
    page: '/qvapp-follow/follow/follow',
    open: '筛选',
    // The sheet is confirmed first, then the last button of the footer applies the whole filter.
    choose: async phone => {
      await phone.top.getByText('跟进方式').tap()
      await phone.page.getByRole('dialog').getByText('电话', { exact: true }).tap()
      await phone.page.getByRole('dialog').getByRole('button', { name: '确认' }).tap()
      await phone.top.locator('footer').getByRole('button').last().tap()
    },
    sends: '"followMethod":',
  },
  'customer groups': {
    as: 'consultant',
    page: '/qvapp-customer/customer/index',
    open: phone => phone.top.getByLabel('分组管理').tap(),
    choose: phone => phone.top.getByText('全部客户').tap(),
    sends: '"groupId":"1"',
  },
  "a visitor's customer": {
    as: 'consultant',
    page: '/qvapp-aicard/visitorOrder/next',
    open: '选择已有客户',
    // The request is recognised by its path alone, so whichever customer comes first will do.
    choose: async phone => {
      await phone.top.getByRole('radio').first().tap()
      await button(phone, '确认').tap()
    },
    sends: '/customer/customer/',
  },
  recordings: {
    as: 'consultant',
    page: '/qvapp-aicard/recordingCenter/index',
    open: '筛选',
    // The status is confirmed in its own step with 确认; only 完成 hands the filter back.
    choose: async phone => {
      await phone.top.getByText('转写状态').tap()
      await phone.page.getByText('文本转写失败').tap()
      await button(phone, '确认').tap()
      await button(phone, '完成').tap()
    },
    sends: '"transcriptionStatus":"FAILED"',
  },
  'a conversation with the assistant': {
    as: 'consultant',
    page: '/qvapp-vor-claw/index/index',
    open: '历史会话',
    choose: phone => phone.top.getByText('本周客户盘点').tap(),
    sends: 'conv_review',
  },
  'the data of a template check': {
    as: 'manager',
    page: '/pages/template/effect-check?id=410006&isCustom=true',
    open: phone => phone.top.getByRole('button', { name: /林晓/ }).tap(),
    // The name is read before the tap, since the row is gone once the page closes. A label made of
    // 选择 and a name gives just the name, which the opener must then show.
    async choose({ top }) {
      // The first one is chosen already.
      const row = top.getByRole('button', { name: /^选择/ }).nth(1)
      const name = (await row.getAttribute('aria-label'))!.replace('选择', '')
      await row.tap()
      return name
    },
  },
  "a template's intent levels": {
    as: 'manager',
    page: '/pages/template/edit?id=410023&type=general&isCanSupport=true',
    open: phone => phone.top.getByLabel('意向等级配置').tap(),
    // Switching E on completes the row A to E. The opener shows that as text, so there is no
    // request to wait for.
    choose: async phone => {
      await phone.top.getByRole('switch', { name: 'E级' }).tap()
      await button(phone, '保存').tap()
      return 'A、B、C、D、E'
    },
  },
}

it.each(Object.entries(cases))('%s', async (_, { as, page, open, choose, sends }) => {
  const phone = phones[as]
  await phone.visit(page)
  // Remembered to tell the opener from the tested page, both on the way out and on the way back.
  const route = await phone.top.getAttribute('data-route')
  await (typeof open === 'string' ? button(phone, open).tap() : open(phone))
  // The reload must hit the tested page. Without this wait it could still hit the opener, and the
  // case would prove nothing.
  await expect.poll(() => phone.top.getAttribute('data-route')).not.toBe(route)
  // Drops everything held in memory, callbacks of the opener included. The choice can only come
  // back by a way that outlives a page load.
  await phone.page.reload()
  // A request without a body is judged by its decoded address, so a case can name a piece of JSON
  // or a piece of a path.
  const hasChoice = (request: Request) =>
    (request.postData() ?? decodeURIComponent(request.url())).includes(sends!)
  // The wait for the request starts together with the choice, because the opener may send it
  // before the last tap has resolved. Without a text to look for, this part is undefined and
  // settles at once.
  const [shown] = await Promise.all([choose(phone), sends && phone.page.waitForRequest(hasChoice)])
  await expect.poll(() => phone.top.getAttribute('data-route')).toBe(route)
  if (!sends)
    await phone.top
      .getByText(shown as string)
      .first()
      .waitFor()
})
