/*
 * Mounts the customer detail page against prepared answers and works it by tapping visible texts.
 * Each case saves the auth config before mounting, so that the role is known when the page sets
 * itself up. One case changes the customer behind the page's back and reads what is sent to the
 * server; the other compares the menu text before and after a configuration arrives.
 */
import { expect, it, onTestFinished, vi } from 'vitest'
import { mount } from '@/qv-base/testing/mount'
import { answerWith } from '@/qvapp-vrz/testing/answerWith'
import { fetchPankeConfig } from '@/vorenza/qv-base/utils/menus'
import { saveAuthConfig } from '@/vorenza/qv-base/utils/storage'
import CustomerDetail from './newindex.page.vue'

/**
 * Id and name are the same text, so an expected list of ids reads as tag names.
 */
const tagged = (...names: string[]) => [
  { tagName: '关注', childrenTags: names.map(tagName => ({ tagId: tagName, tagName })) },
]

it('adds a tag to those that a colleague has given since the page was loaded', async () => {
  saveAuthConfig({ user: { currentRoleCode: 'ZYGW' } as any })
  const customer = { oppId: '5', cusId: '6', name: '林晓', tagList: tagged('学区') }
  // The two customer answers are functions that copy `customer` when called, so a later change to
  // it shows up in later answers.
  const sent = answerWith({
    '/userDetails': () => ({ ...customer }),
    '/single-info': () => ({ ...customer }),
    '/tag-tree': tagged('学区', '地铁', '公园'),
  })
  onTestFinished(() => void vi.restoreAllMocks())
  const { page, root, tap } = mount(CustomerDetail, {}, '?oppId=5&cusId=6')
  page.scroller.value = root.firstElementChild as HTMLElement
  await expect.poll(() => root.textContent).toContain('林晓')

  customer.tagList = tagged('学区', '地铁')
  await tap('更多')
  await tap('标签')
  await tap('公园')
  await tap('确定')
  await expect.poll(() => sent('/bind-tag')).toHaveLength(1)
  // 学区 was there at load, 地铁 came from the colleague and 公园 was tapped. Sending the tags known at
  // load plus the new one would give 学区 and 公园, and the colleague's tag would be lost.
  expect(sent('/bind-tag')[0].tags.map((tag: any) => tag.tagId)).toEqual(['学区', '地铁', '公园'])
})

it("offers the review's findings once the project's configuration has come", async () => {
  saveAuthConfig({ user: { currentRoleCode: 'ZYGW', currentEstateId: '2' } as any })
  answerWith({
    '/userDetails': { oppId: '5', cusId: '6', name: '林晓' },
    '/getPankeConfig': { hasConfig: true, extTenantId: '11', extEstateId: '1102' },
  })
  onTestFinished(() => void vi.restoreAllMocks())
  const { root, tap } = mount(CustomerDetail, {}, '?oppId=5&cusId=6')
  await tap('客户资料')
  // The text must be missing first; otherwise its presence after the fetch would prove nothing.
  expect(root.textContent).not.toContain('更新客户资料')
  await fetchPankeConfig()
  await expect.poll(() => root.textContent).toContain('更新客户资料')
})
