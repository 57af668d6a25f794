/*
 * Renders a refused load in different surroundings and checks which button is offered: back for a
 * page, loading again for a card or a popup.
 */
import { createApp } from 'vue'
import { expect, it, onTestFinished } from 'vitest'
import { formKey, type Form } from '@/composables/forms'
import { setLoginInfoSync, setToken } from '@/qv-base/utils/store'
import LoadView from './LoadView.vue'

// A row without a token counts as signed in. An expected `undefined` means that there is no button
// at all.
it.each([
  ['a page leads back', {}, false, '返回'],
  ['a page without a session and a page below has nowhere to go', {}, false, undefined, ''],
  ['a card loads again', { small: true }, false, '重新加载'],
  ['a popup loads again and keeps its page', {}, true, '重新加载'],
])('after a refusal, %s', (_case, props, isInPopup, action, token = 'signed in') => {
  setToken(token)
  setLoginInfoSync({ userinfo: { id: '1', name: '许诺', phone: '1' } })
  const state = {
    data: undefined,
    status: 'failed',
    loading: false,
    error: '无权限',
    isRefused: true,
    retry() {},
  }
  const root = document.createElement('div')
  const app = createApp(LoadView, { state, ...props })
  // Providing the form is what tells the view that it stands in a popup.
  if (isInPopup) app.provide(formKey, { isPopup: true } as Form)
  app.mount(root)
  onTestFinished(() => app.unmount())
  expect(root.querySelector('button')?.textContent!.trim()).toBe(action)
})
