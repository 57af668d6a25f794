/*
 * Follows the note writer through generating, rewriting, failing, reloading and publishing. A
 * scripted server plays the streamed events one at a time, so a test can look at the writer
 * between them, and a fake backend answers and records the other requests. The writer runs in an
 * effect scope instead of a component.
 */
import { expect, it, onTestFinished, vi } from 'vitest'
import { effectScope } from 'vue'
import { useBackend } from '@/qv-base/testing/backend'
import { scriptedStreams } from '@/qvapp-resources/ai/testing/streams'
import { shareNote } from './notePlatform'
import { forgetWrittenNotes, useNoteWriter } from './useNoteWriter'

// Without a factory the module is mocked automatically, so shareNote resolves nothing and opens no
// app unless a test gives it a result.
vi.mock('./notePlatform')

function startWriter() {
  const backend = useBackend({})
  const server = scriptedStreams()
  const scope = effectScope()
  // Written notes outlive a single writer, as the reload test shows, so they have to be forgotten
  // or they would turn up in the next test.
  onTestFinished(() => {
    scope.stop()
    backend.end()
    forgetWrittenNotes()
    vi.unstubAllGlobals()
  })
  // The 'close' event ends the note, not the connection, which server.close() ends separately.
  async function write(content: string) {
    await server.send({ data: { content } })
    await server.send({}, 'close')
  }
  return { server, backend, write, open: () => scope.run(useNoteWriter)! }
}

// No title is ever sent, so an empty one is shared. The connection is deliberately left open: the
// note must count as complete from the 'close' event alone.
it('hides the steps and shares the newest note once it is complete, even with the connection open', async () => {
  const { write, open } = startWriter()
  const writer = open()
  writer.start({})
  await write('第一版')
  await expect.poll(() => writer.steps.value).toEqual([])
  writer.suggestion.value = '再短一些'
  writer.regenerate()
  await write('第二版')
  await writer.publish()
  expect(shareNote).toHaveBeenCalledWith('', '第二版')
})

// In the second row no event is sent before the connection ends, so the text received so far is
// offered but marked incomplete.
it.each([
  ['the end of the note', 'close', false],
  ['no more than half of it', '', true],
])('offers a note after %s, and says whether it is incomplete', async (_, end, isIncomplete) => {
  const { server, open } = startWriter()
  const writer = open()
  writer.start({})
  await server.send({ data: { content: '均价每平' } })
  if (end) await server.send({}, end)
  await server.close()
  expect(writer.latest.value).toMatchObject({ paragraphs: ['均价每平'], isIncomplete })
})

it('shows the written notes again after a reload, and writes anew when the page is opened again', async () => {
  const { write, open } = startWriter()
  const writer = open()
  writer.start({ industry: '房地产' })
  await write('第一版')
  writer.suggestion.value = '再短一些'
  writer.regenerate()

  // A second writer stands for the reloaded page. The rewrite was still running and had produced
  // nothing, so just the first version comes back and no new generation starts.
  const reloaded = open()
  reloaded.start({ industry: '房地产' })
  expect(reloaded.entries.value).toMatchObject([{ paragraphs: ['第一版'] }])
  expect(reloaded.isGenerating.value).toBe(false)
  // Forgetting the notes stands for opening the page anew, after which the same query generates
  // again.
  forgetWrittenNotes()
  const opened = open()
  opened.start({ industry: '房地产' })
  expect([opened.entries.value, opened.isGenerating.value]).toEqual([[], true])
})

it('gives a refused suggestion back, and sends what was made of it', async () => {
  const { server, write, open } = startWriter()
  const writer = open()
  writer.start({})
  await write('第一版')
  writer.suggestion.value = '写得更假一些'
  writer.regenerate()
  expect(writer.suggestion.value).toBe('')
  // The refusal puts the suggestion back into the input, where it can be edited before retry sends
  // it.
  await server.send({ data: { content: '建议包含敏感内容' } }, 'error')
  expect(writer.suggestion.value).toBe('写得更假一些')
  writer.suggestion.value = '写得更短一些'
  writer.retry()
  await write('第二版')
  expect(server.streams.at(-1)!.body).toMatchObject({ question: '写得更短一些' })
  // The refused wording must leave no entry behind; the conversation shows just the suggestion
  // that was accepted.
  expect(writer.entries.value.flatMap(entry => (entry.type === 'user' ? entry.content : []))).toEqual([
    '写得更短一些',
  ])
})

it('shows why there is no note although the service keeps the connection open', async () => {
  const { server, open } = startWriter()
  const writer = open()
  writer.start({})
  await server.send({ data: { content: '知识库没有内容' } }, 'error')
  // The server never closes the connection here, so the writer itself has to stop on the 'error'
  // event.
  expect([writer.failure.value, writer.isOpen.value]).toEqual(['知识库没有内容', false])
})

it('leaves the stored title alone when it publishes a note whose title never arrived', async () => {
  // Sharing has to succeed this once, since the publish request follows only a note that the app
  // has taken.
  vi.mocked(shareNote).mockResolvedValueOnce(true)
  const { server, backend, write, open } = startWriter()
  backend.answers['POST /agent-survey/agents/xhs/notes'] = {
    data: [{ id: '7', sessionId: 's', title: '好房' }],
  }
  backend.answers['POST /agent-survey/agents/xhs/notes/publish'] = {}
  const writer = open()
  writer.start({})
  // This event supplies the conversation id 's', by which the stored note '7' is found.
  await server.send({ conversation_id: 's' }, 'start')
  await write('第一版')
  await writer.publish()
  const { id, title } = backend.requests.at(-1)!.data
  // The title must be undefined and not '', since an empty text could overwrite the stored '好房'.
  expect([id, title]).toEqual(['7', undefined])
})
