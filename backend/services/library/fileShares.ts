/*
 * Lets a share id open one project's files. Both handlers resolve the share first and then search
 * only its filtered files, so a file left out of the listing cannot be opened by its id either.
 */
import { defineService, refuse } from '#backend/server/service'
import { library } from '#backend/world/library'

/** Each share offers the clean files of one project. */
const shares: Record<string, { estateId: string; userId: string } | undefined> = {
  '5801': { estateId: '1101', userId: '9001' },
}

function requireShare(id: string) {
  const share = shares[id] ?? refuse('404', '分享不存在或已取消')
  const files = library
    .ofEstate(share.estateId)
    .filter(({ state, risk }) => state === 'NORMAL' && risk === 'NORMAL')
  return { ...share, files }
}

export default defineService({
  'GET /vorane-resources/shares/:shareId/files': ({ params, query, world }) => {
    const { userId, files } = requireShare(params.shareId)
    return {
      share: { sharer: world.people.find(userId)?.name },
      files: files
        .filter(file => file.dirId === (query.dirId || '0'))
        .map(({ id, name, type, updateTime }) => ({ id, name, type, updateTime })),
    }
  },
  'GET /vorane-resources/shares/:shareId/files/:fileId': ({ params, origin }) => {
    const file = requireShare(params.shareId).files.find(({ id }) => id === params.fileId)
    // A missing file and one without a path both end in the 404, before any address is put
    // together.
    return { url: origin + (file?.path || refuse('404', '文件不存在或已删除')) }
  },
})
