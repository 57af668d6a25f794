/*
 * Takes in files whole or in parts and hands them out again. For an upload in parts, upload:pre
 * plans the file and returns one address per part; the client puts the parts there in any order
 * and then calls complete, and until then the file is left out of the query answers. The addresses
 * carry the upload id and an expiry, which the part handler compares before it stores anything.
 * Storage itself lies with the files object of each call.
 */
import { join } from 'node:path'
import { serveFile, type StoredFile } from '#backend/server/files'
import { type Call, defineService, refuse } from '#backend/server/service'
import type { TalkName } from '#backend/world/talks'

const hour = 3600_000

const row = ({ files, origin }: Call, file: StoredFile) => ({
  id: file.id,
  name: file.name,
  size: file.size,
  url: files.url(file.id, origin),
})

const requireIds = (ids: unknown): string[] => (Array.isArray(ids) ? ids : refuse('400', '缺少文件'))

/**
 * Unknown ids and unfinished uploads drop out silently, so the answer can be shorter than the list
 * that was asked for.
 */
const rows = (call: Call, ids: unknown) =>
  requireIds(ids)
    .map(id => call.files.find(id))
    .filter((file): file is StoredFile => !!file?.complete)
    .map(file => row(call, file))

export default defineService({
  'POST /saas/file/upload:pre': ({ body, files, origin }) => {
    const file = files.plan(String(body.filename ?? ''), Number(body.fileSize), Number(body.partNumber))
    // Parts count from 0: a file of three gets addresses ending in /0, /1 and /2, each valid for
    // one hour from this answer.
    const address = (part: number) =>
      `${files.url(file.id, origin)}/${part}?uploadId=${file.uploadId}&expires=${Date.now() + hour}`
    return {
      fileId: file.id,
      uploadId: file.uploadId,
      previewUrl: files.url(file.id, origin),
      preSignedUrls: Array.from({ length: file.partNumber }, (_, part) => address(part)),
      headers: { 'Content-Type': 'application/octet-stream' },
    }
  },
  'PUT /file/storage/:fileId/:partNumber': async ({ params, query, files, request }) => {
    const file = files.find(params.fileId)
    const part = Number(params.partNumber)
    // An expires that is missing or not a number becomes NaN, fails the comparison and counts as
    // expired.
    if (!file || file.uploadId !== query.uploadId || !(Number(query.expires) > Date.now()))
      return new Response('地址已失效', { status: 403 })
    if (!(part >= 0 && part < file.partNumber)) return new Response('分片不存在', { status: 400 })
    // A part that arrives again after completion is still answered with 200, but the finished file
    // is not written to.
    if (!file.complete) await files.savePart(file, part, request.body)
    return new Response(null, { status: 200 })
  },
  'POST /file/upload/complete': async ({ body, files }) => {
    // The ids are completed one after another, so a refusal stops the loop and leaves the earlier
    // ones completed.
    for (const id of requireIds(body)) await files.complete(id)
  },
  'GET /file/storage/:fileId': ({ params, files, request }) => files.serve(params.fileId, request),
  'POST /file/query': call => rows(call, call.body),
  'POST /vorane-resources/files/get-by:ids': call => [
    ...rows(call, call.body.ids),
    ...call.world.library
      .ofEstate(call.session.estateId)
      .filter(({ id, path }) => path && call.body.ids?.includes(id))
      .map(({ id, name, path }) => ({ id, name, url: call.origin + path })),
  ],
  'POST /saas/file/upload': async ({ body, files, origin }) => {
    const { id } = await files.save(body.file)
    return { id, url: files.url(id, origin), previewUrl: files.url(id, origin) }
  },
  'POST /alioss/minio/upload': async ({ body, files, origin }) =>
    files.url((await files.save(body.file)).id, origin),

  /** The sounds that lie on the simulated recording devices. */
  'GET /local-backend/device/:name': ({ params, world, request }) => {
    const name = params.name.replace(/\.mp3$/, '') as TalkName
    // Only a name from the list of talks becomes part of the file path below; the ending .mp3 is
    // optional in the address.
    if (!world.talks.names.includes(name)) return new Response('没有这段录音', { status: 404 })
    return serveFile(join(import.meta.dirname, '../../assets/sounds', `${name}.mp3`), `${name}.mp3`, request)
  },
})
