/*
 * Mounts the same comment with and without a provided customer view: with it the Markdown signs
 * stay as typed, without it they are rendered away. Runs of line breaks are collapsed first, so
 * spacing between blocks does not matter.
 */
import { expect, it } from 'vitest'
import { h, ref } from 'vue'
import { provideCustomerView } from '@/composables/useCustomerView'
import { mount } from '@/qv-base/testing/mount'
import CommentItem from './CommentItem.vue'

it.each([
  ['as typed behind a shared link', true, '# 重点\n2*3 *面谈*'],
  ['as Markdown in the app', false, '重点\n2*3 面谈'],
])('shows a comment %s', (_, isShared, shown) => {
  const { root } = mount({
    setup() {
      if (isShared) provideCustomerView(ref('member'))
      return () => h(CommentItem, { item: { comments: '# 重点\n2*3 *面谈*' } })
    },
  })
  expect(root.querySelector('.body')!.textContent!.trim().replace(/\n+/g, '\n')).toBe(shown)
})
