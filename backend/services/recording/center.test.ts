// @vitest-environment node
import { expect, it } from 'vitest'
import { backendOf } from '#backend/testing/ask'
import center from './center'
import folders from './folders'
import notes from './notes'
import recordings from './recordings'

/**
 * The services are served together, so that a list from one and a page from another describe the
 * same world.
 */
const { ask, as } = backendOf(center, folders, notes, recordings)

it('calls a recording the same in the list and on its own page', async () => {
  const page = { folderType: 'ALL', page: 1, size: 50 }
  const { data } = await ask('POST /vorane-audio/app/audios/page', page, as('9001'))
  // Makes sure that the loop below really compares 50 recordings; with an empty list it would pass
  // without checking anything.
  expect(data.records).toHaveLength(50)
  for (const { audioId, audioShowName, businessScene } of data.records) {
    const { data: opened } = await ask(`GET /vorane-audio/app/audios/${audioId}`, undefined, as('9001'))
    expect(opened).toMatchObject({ audioShowName, businessScene })
  }
})

it('calls a talk the same in every list and on every page', async () => {
  // The answers differ in shape: rows under records or content, or one bare object, which is
  // wrapped as a single row. The id may be audioId or id. If the talk is missing, undefined comes
  // back and the match fails.
  const names = async (request: string, body?: object) => {
    const { data } = await ask(request, body, as('9001'))
    const rows = data.records ?? data.content ?? [data]
    return rows.find((row: { id?: string; audioId?: string }) => (row.audioId ?? row.id) === '701000012')
  }
  for (const answer of [
    await names('POST /vorane-audio/app/audios/page', { folderType: 'ALL', page: 1, size: 500 }),
    await names('GET /vorane-audio/app/audios/701000012'),
    await names('GET /ai-voice/app/audio/info?id=701000012'),
    await names('POST /ai-voice/app/audio/page', { page: 1, size: 500 }),
  ])
    expect(answer).toMatchObject({ audioShowName: '林晓的接待' })
})
