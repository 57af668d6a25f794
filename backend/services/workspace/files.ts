/*
 * Lists, stores and deletes the files of a workspace and hands out links to download them. An
 * upload goes to the file store first, and the workspace then keeps a record pointing at it. Files
 * without a stored copy are served as plain text through a token that this service makes and later
 * resolves itself.
 */
import { randomUUID } from 'node:crypto'
import { requireArtifact } from '#backend/records/workspace/artifacts'
import { addFile, once, type WorkspaceFile } from '#backend/records/workspace/store'
import { projectWorkspace, workspaceOf } from '#backend/records/workspace/workspace'
import { keep } from '#backend/server/kept'
import { defineService, paged, refuse, type Call } from '#backend/server/service'

/** Texts behind download links, by a token that can't be guessed. */
const links = keep('workspace links', () => new Map<string, string>())

/**
 * The id comes from the path unless the caller passes one, as the artifact route does.
 */
const requireFile = (call: Call, fileId = call.params.fileId) =>
  workspaceOf(call).files.find(({ id }) => id === fileId) ?? refuse('FILE_NOT_FOUND', '文件不存在或已被删除')

/**
 * A file still in preparation answers PREPARING once and clears the flag, so the next request for
 * it gets the link. Clients therefore have to ask again.
 */
function downloadLink(call: Call, file: WorkspaceFile) {
  if (file.preparing) {
    file.preparing = false
    return { status: 'PREPARING' }
  }
  if (file.storedId)
    return { status: 'READY', url: call.files.url(file.storedId, call.origin), filename: file.name }
  // Each request makes a new token, and earlier ones keep working. The text is copied at this
  // moment, so a link shows the file as it was then.
  const token = randomUUID()
  links.set(token, file.text ?? '')
  return { status: 'READY', url: `${call.origin}/vorclaw/out/files/${token}`, filename: file.name }
}

/**
 * The route behind the text links takes its status from whether the token is known, not from the
 * text, so an empty file still answers 200.
 */
export default defineService({
  'GET /vorclaw/app/v2/files': call => {
    const direction = call.query.sortOrder === 'ASC' ? 1 : -1
    // Folders come before files whichever way the list is sorted; the time decides only within
    // each kind. Newest come first unless ASC is asked for.
    const found = projectWorkspace(call)
      .files.filter(file => file.parentId === call.query.parentId)
      .sort(
        (one, other) =>
          +other.isDirectory - +one.isDirectory || direction * one.updatedAt.localeCompare(other.updatedAt),
      )
    const { content, total, page, size } = paged(found, call.query)
    return {
      items: content.map(({ id, name, isDirectory, size, updatedAt }) => ({
        id,
        name,
        isDirectory,
        size,
        updatedAt,
      })),
      total,
      page,
      size,
    }
  },
  'POST /vorclaw/app/v2/files/upload': async call => {
    const { file, chatUpload, parentId } = call.body
    // The limit applies to chat uploads alone, and the flag arrives as text. Exactly 20 MiB, or
    // 20971520 bytes, still passes.
    if (chatUpload === 'true' && file?.size > 20 * 1024 * 1024) refuse('FILE_TOO_LARGE_FOR_CHAT', '文件过大')
    const space = workspaceOf(call)
    const stored = await call.files.save(file)
    const { id, name, size } = once(space, call.request, () =>
      addFile(space, stored.name, { storedId: stored.id, size: stored.size, parentId }),
    )
    return { id, name, size, mimeType: file.type }
  },
  'DELETE /vorclaw/app/v2/files/:fileId': call => {
    const { files } = workspaceOf(call)
    // requireFile refuses an unknown id before splice runs, so indexOf can't yield -1 and remove
    // the wrong file.
    files.splice(files.indexOf(requireFile(call)), 1)
  },
  'GET /vorclaw/app/v2/files/:fileId/download-url': call => downloadLink(call, requireFile(call)),
  'GET /vorclaw/app/v2/files/sessions/:conversationId/artifacts/:fileId/download-url': call =>
    downloadLink(call, requireFile(call, requireArtifact(call))),
  'GET /vorclaw/out/files/:token': ({ params }) =>
    new Response(links.get(params.token) ?? '链接已失效', {
      status: links.has(params.token) ? 200 : 404,
      headers: { 'content-type': 'text/plain; charset=utf-8' },
    }),
})
