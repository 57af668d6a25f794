// @vitest-environment node
import { expect, it } from 'vitest'
import { backendOf } from '#backend/testing/ask'
import center from './center'
import folders from './folders'

const { ask, as } = backendOf(center, folders)

it('calls a recording the same in the list and on its own page', async () => {
  const page = { folderType: 'ALL', page: 1, size: 50 }
  const { data } = await ask('POST /vorane-audio/app/audios/page', page, as('9001'))
  expect(data.records).toHaveLength(50)
  for (const { audioId, audioShowName, businessScene } of data.records) {
    const { data: opened } = await ask(`GET /vorane-audio/app/audios/${audioId}`, undefined, as('9001'))
    expect(opened).toMatchObject({ audioShowName, businessScene })
  }
})
