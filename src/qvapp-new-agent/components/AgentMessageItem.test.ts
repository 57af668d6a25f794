/*
 * Mounts reply components and checks what survives a change of input: DOM nodes when a streamed
 * text becomes parsed blocks, and the option object of a chart when its reply grows. The last test
 * follows a failed file download from the tap to its toast.
 */
import { expect, it, onTestFinished, vi } from 'vitest'
import { h, nextTick, shallowRef } from 'vue'
import { standIn } from '@/platform/phone'
import { useBackend } from '@/qv-base/testing/backend'
import { mount } from '@/qv-base/testing/mount'
import { createMessage } from '../chat/message'
import { parseFinalMessage } from '../utils/blocks'
import AgentFinalMessageRenderer from './AgentFinalMessageRenderer.vue'
import AgentMessageItem from './AgentMessageItem.vue'

it('keeps what is drawn of a long reply when the stream ends', async () => {
  const half = '### 近30天表现\n\n共接待 **42** 次。\n\n'.repeat(40)
  const text = `${half}\`\`\`echarts\n{"series":[{"type":"bar","data":[1]}]}\n\`\`\`\n\n${half}`
  const message = shallowRef(createMessage({ id: '1', status: 'streaming', text }))
  const { root } = mount({ setup: () => () => h(AgentMessageItem, { message: message.value }) })
  const drawn = () => [...root.querySelectorAll('.markdown :is(h3, p), .answer-chart')]
  const before = drawn()
  // 40 headings and 40 paragraphs on each side of the chart make 160, and the chart is one more.
  expect(before).toHaveLength(161)

  const end = '建议三天内复访'
  // The text ends with a blank line, so the added words form one new paragraph: 161 becomes 162.
  const { blocks } = parseFinalMessage({ role: 'assistant', content: [{ type: 'text', text: text + end }] })
  message.value = { ...message.value, status: 'done', blocks }
  await nextTick()
  await vi.waitFor(() => expect(root.textContent).toContain(end))
  // Nodes are compared by identity. A redraw with equal content would still fail, as it would
  // replace what the user is reading.
  const after = drawn()
  expect([after.length, before.every((node, at) => node === after[at])]).toEqual([162, true])
})

it('reads a chart once, however often its reply grows', () => {
  const text = '```echarts\n{"series":[{"type":"bar","data":[2]}]}\n```\n'
  const optionIn = (reply: string) => parseFinalMessage(reply).blocks[0] as { option?: object }
  // toBe asks for the same object, not an equal one, so the second parse has to reuse the first
  // result.
  expect(optionIn(`${text}后`).option).toBe(optionIn(text).option)
})

it('says when a file of a reply cannot be loaded', async () => {
  const backend = useBackend()
  onTestFinished(backend.end)
  // The download resolves with status 500 instead of rejecting, so the status itself has to be
  // treated as the failure.
  onTestFinished(standIn('http', { download: async () => ({ status: 500, filePath: '' }) }))
  const { blocks } = parseFinalMessage({ content: [{ type: 'file', url: 'https://f/a.pdf', name: 'a.pdf' }] })
  const { tap } = mount(AgentFinalMessageRenderer, { blocks })
  await tap('a.pdf')
  await vi.waitFor(() => expect(backend.toasts).toEqual(['文件下载失败']))
})
