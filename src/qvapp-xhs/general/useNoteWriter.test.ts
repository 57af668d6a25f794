import { expect, it, onTestFinished, vi } from 'vitest'
import { effectScope } from 'vue'
import { useBackend } from '@/qv-base/testing/backend'
import { scriptedStreams } from '@/qvapp-resources/ai/testing/streams'
import { shareNote } from './notePlatform'
import { useNoteWriter } from './useNoteWriter'

vi.mock('./notePlatform')

it('hides the steps and shares the newest note once it is complete, even with the connection open', async () => {
  const backend = useBackend({})
  const server = scriptedStreams()
  const scope = effectScope()
  onTestFinished(() => {
    scope.stop()
    backend.end()
    vi.unstubAllGlobals()
  })
  const writer = scope.run(useNoteWriter)!
  async function write(content: string) {
    await server.send({ data: { content } })
    await server.send({}, 'close')
  }

  writer.start({})
  await write('第一版')
  await expect.poll(() => writer.steps.value).toEqual([])
  writer.regenerate('再短一些')
  await write('第二版')
  await writer.publish()
  expect(shareNote).toHaveBeenCalledWith('', '第二版')
})
