import { afterEach, expect, it, vi } from 'vitest'
import type { SetupContext } from 'vue'
import { mount } from '@/qv-base/testing/mount'
import { answerWith } from '@/qvapp-vrz/testing/answerWith'
import StatSearch from './StatSearch.vue'

const parts = vi.hoisted(() => ({}) as Record<'box' | 'rows', (event: string, ...args: unknown[]) => void>)
const standInFor = vi.hoisted(() => (part: 'box' | 'rows') => ({
  default: {
    inheritAttrs: false,
    setup(_: object, { attrs }: SetupContext) {
      parts[part] = (event, ...args) => (attrs[event] as (...given: unknown[]) => void)(...args)
      return () => null
    },
  },
}))
vi.mock('@/components/form/SearchBox.vue', () => standInFor('box'))
vi.mock('./StatRowList.vue', () => standInFor('rows'))
afterEach(() => vi.restoreAllMocks())

it('loads the same search again after an action, whatever has been typed since', async () => {
  const sent = answerWith({ 'clue-list': { data: [{ clueId: 1 }] } })
  mount(StatSearch, { types: ['CLUE'] })
  parts.box('onSearch', '王')
  await vi.waitFor(() => expect(parts.rows).toBeTruthy())
  parts.box('onUpdate:modelValue', '李')
  parts.rows('onChanged')
  await vi.waitFor(() => expect(sent('clue-list')).toHaveLength(2))
  expect(sent('clue-list').map(({ keyword }) => keyword)).toEqual(['王', '王'])
})
