/*
 * Answers what a template can draw on: the data sources of a scene, the options inside one source,
 * and whether given library files are still there in normal state. The options route lets
 * optionsOf build the full list for the source code and then returns one page of it.
 */
import { catalogueOf, findScene } from '#backend/records/templates/scenes'
import { stateOf } from '#backend/records/templates/store'
import { type Call, defineService, paged, refuse } from '#backend/server/service'

/**
 * The owner is an estate id or the literal 'personal'; both are looked up the same way.
 */
const documents = ({ world }: Call, owner: string) =>
  world.library
    .ofEstate(owner)
    .filter(({ type, state, risk }) => type === 'doc' && state === 'NORMAL' && risk === 'NORMAL')
    .map(({ id, name, content, type, updateTime }) => ({
      id,
      fileId: id,
      name,
      subTitle: content,
      type,
      docType: 'pdf',
      updateTime,
    }))

function optionsOf(call: Call): object[] {
  switch (call.query.sourceCode) {
    case 'knowledge-base':
      return documents(call, call.session.estateId)
    case 'personal-knowledge-base':
      return documents(call, 'personal')
    case 'custom-template-result':
      // Custom templates that exist just because of a check are still unpublished and stay out.
      return call.world.templates
        .filter(({ isCustom, isUnpublished }) => isCustom && !isUnpublished)
        .map(template => {
          // Takes the published text, so a draft under test doesn't show up as an option.
          const { templateName, content, llm } = stateOf(template).published
          return { id: template.id, templateId: template.id, templateName, content, llm }
        })
    // An unknown or missing source code is an error, not an empty list.
    default:
      return refuse('400', '该数据源没有可选项')
  }
}

export default defineService({
  'GET /template-center/api/template/scene/data-source/list': ({ query }) =>
    findScene(query.sceneCode) ? catalogueOf(query.sceneCode) : refuse('404', '场景不存在'),
  'GET /template-center/api/template/data-source/options': call =>
    paged(optionsOf(call), { page: call.query.pageNo, size: call.query.pageSize }).content,
  'POST /vorane-resources/files/personal/exists': ({ body, world }) =>
    [body.fileIds ?? []]
      .flat()
      .map(fileId => ({ fileId, exists: world.library.find(fileId)?.state === 'NORMAL' })),
})
