import { expect, it, onTestFinished, vi } from 'vitest'
import { effectScope } from 'vue'
import { useBackend } from '@/qv-base/testing/backend'
import { scriptedStreams } from '@/qvapp-resources/ai/testing/streams'
import { shareNote } from './notePlatform'
import { forgetWrittenNotes, useNoteWriter } from './useNoteWriter'

vi.mock('./notePlatform')

function startWriter() {
  const backend = useBackend({})
  const server = scriptedStreams()
  const scope = effectScope()
  onTestFinished(() => {
    scope.stop()
    backend.end()
    forgetWrittenNotes()
    vi.unstubAllGlobals()
  })
  async function write(content: string) {
    await server.send({ data: { content } })
    await server.send({}, 'close')
  }
  return { write, open: () => scope.run(useNoteWriter)! }
}

it('hides the steps and shares the newest note once it is complete, even with the connection open', async () => {
  const { write, open } = startWriter()
  const writer = open()
  writer.start({})
  await write('第一版')
  await expect.poll(() => writer.steps.value).toEqual([])
  writer.regenerate('再短一些')
  await write('第二版')
  await writer.publish()
  expect(shareNote).toHaveBeenCalledWith('', '第二版')
})

it('shows the written notes again after a reload, and writes anew when the page is opened again', async () => {
  const { write, open } = startWriter()
  const writer = open()
  writer.start({ industry: '房地产' })
  await write('第一版')
  writer.regenerate('再短一些')

  const reloaded = open()
  reloaded.start({ industry: '房地产' })
  expect(reloaded.entries.value).toMatchObject([{ paragraphs: ['第一版'] }])
  expect(reloaded.isGenerating.value).toBe(false)
  forgetWrittenNotes()
  const opened = open()
  opened.start({ industry: '房地产' })
  expect([opened.entries.value, opened.isGenerating.value]).toEqual([[], true])
})
