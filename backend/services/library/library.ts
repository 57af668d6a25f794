/*
 * Serves the project's document library: folder browsing, search, previews, the folder tree and
 * the bundled PDFs. Listings start from the session's estate and turn entries into rows through
 * one shared mapping.
 */
import { join } from 'node:path'
import { serveFile } from '#backend/server/files'
import { defineService, paged, refuse } from '#backend/server/service'
import { library, type LibraryFile } from '#backend/world/library'

/**
 * Takes the path out of what is sent. Without a stored extension, the part after the last dot is
 * used: plan.v2.pdf gives pdf, and a name with no dot gives an empty text.
 */
const row = ({ path: _, ...file }: LibraryFile) => ({
  ...file,
  fileType: file.type,
  extension: file.fileExtension ?? (file.name.includes('.') ? file.name.split('.').at(-1) : ''),
})

/**
 * Only these names get as far as the file path built in the last handler.
 */
const documents = ['house-types', 'price-policy', 'school-district', 'floor-plan']

/** The folders below one, as a tree. */
const tree = (estateId: string, id: string): { id: string; name: string; children: unknown[] }[] =>
  library
    .ofEstate(estateId)
    .filter(file => file.type === 'dir' && file.dirId === id)
    .map(dir => ({ id: dir.id, name: dir.name, children: tree(estateId, dir.id) }))

export default defineService({
  'GET /vorane-resources/files/list': ({ query, session }) => {
    // A keyword searches names and contents across all folders and states; a blank one shows the
    // normal entries of one folder, '0' when none is given.
    const key = (query.keyword ?? '').trim()
    const files = library
      .ofEstate(session.estateId)
      .filter(file =>
        key
          ? file.name.includes(key) || file.content.includes(key)
          : file.state === 'NORMAL' && file.dirId === (query.dirId || '0'),
      )
    const page = paged(files, query)
    return { ...page, content: page.content.map(row) }
  },
  'GET /vorane-resources/files/list:pave': ({ query, session }) => {
    const files = library
      .ofEstate(session.estateId)
      .filter(
        file => file.type !== 'dir' && file.state === 'NORMAL' && file.name.includes(query.keyword ?? ''),
      )
    return paged(files.map(row), query)
  },
  'POST /vorane-resources/files/preview/:fileId': ({ params, session, origin }) => {
    const file = library.find(params.fileId)
    // Another estate's file gets the same answer as a missing one, as does an entry without a
    // path.
    if (!file?.path || file.estateId !== session.estateId) refuse('404', '文件不存在或已删除')
    return { url: origin + file.path }
  },
  'POST /vorane-resources/files/get-by:ids:valid': ({ body }) =>
    (Array.isArray(body.ids) ? body.ids : [])
      .map(library.find)
      .filter((file?: LibraryFile) => file?.state === 'NORMAL')
      .map(row),
  'GET /vorane-resources/files/:folderId/dir:tree': ({ params, session }) => {
    // An id without an entry of its own still gets a tree, under the general name.
    const root = library.find(params.folderId)
    return {
      id: params.folderId,
      name: root?.name ?? '知识库',
      children: tree(session.estateId, params.folderId),
    }
  },
  'GET /local-backend/library/:name': ({ params, request }) => {
    const name = params.name.replace(/\.pdf$/, '')
    if (!documents.includes(name)) return new Response('文件不存在', { status: 404 })
    return serveFile(join(import.meta.dirname, `../../assets/documents/${name}.pdf`), `${name}.pdf`, request)
  },
})
