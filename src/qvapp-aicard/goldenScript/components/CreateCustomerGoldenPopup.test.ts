/*
 * Checks what a second save does after a first one without an answer. The popup must not create
 * the quote twice if the server already has it, yet must not mistake the copied quote of someone
 * else for it.
 */
import { h, nextTick, ref } from 'vue'
import { expect, it, onTestFinished, vi } from 'vitest'
import { useBackend } from '@/qv-base/testing/backend'
import { mount } from '@/qv-base/testing/mount'
import { setUserInfoSync } from '@/qv-base/utils/store'
import CreateCustomerGoldenPopup from './CreateCustomerGoldenPopup.vue'

const quotes = '/vorane-audio/app/rhetoric/goldenQuotes'

// The user is 9002. The same text listed under 9001 is the copied quote, so two requests go out;
// under 9002 it is the user's own, so the first is enough.
it.each([
  ['again when only the quote that it copies is listed', '9001', 2],
  ['once when the user has it in the list', '9002', 1],
])('sends a quote without an answer %s', async (_, userId, times) => {
  setUserInfoSync({ id: '9002' })
  const text = '出门就是地铁'
  const backend = useBackend({
    [`GET ${quotes}/getTabConfig`]: { data: { sceneList: [{ code: '1', codeName: '区位配套' }] } },
    [`POST ${quotes}/page`]: { data: { content: [{ id: '1', content: text, userId }] } },
    [`POST ${quotes}/addUserDefinedGolden`]: new Error('request:fail'),
  })
  onTestFinished(backend.end)
  const contentText = ref('')
  const { tap } = mount({
    setup: () => () => h(CreateCustomerGoldenPopup, { show: true, contentText: contentText.value }),
  })
  // The text arrives as a prop change after mounting.
  contentText.value = text
  await nextTick()
  await tap('保存')
  await vi.waitFor(() => expect(backend.toasts).toContain('网络开小差～'))
  delete backend.answers[`POST ${quotes}/addUserDefinedGolden`]
  await tap('保存')
  await vi.waitFor(() => expect(backend.toasts).toContain('保存成功'))
  expect(backend.requests.filter(({ path }) => path.endsWith('addUserDefinedGolden'))).toHaveLength(times)
})
