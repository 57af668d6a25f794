import { defineService } from '../service'

/** The first project writes its visits back into an outside CRM. */
const linkedProject = '1101'

export default defineService({
  'GET /ai-voice/app/mingyuan-portrait/authorization-summary': ({ session }) => ({
    entryVisible: session.estateId === linkedProject,
    authorizedCount: 0,
  }),
})
