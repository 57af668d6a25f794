/*
 * Serves the skills and prompt templates people can pick from, and the projects they have a role
 * in. Skills are a fixed list, while templates are shared state: the community route adds to the
 * same array that the listing filters. Which templates a person sees depends on who wrote them,
 * their visibility and the project of the session.
 */
import type { SkillRecord, TemplateRecord } from '@/qvapp-vor-claw/template/api'
import { nextId } from '#backend/records/workspace/store'
import { keep } from '#backend/server/kept'
import { defineService, refuse } from '#backend/server/service'
import { people } from '#backend/world/people'

/**
 * Ids follow the position, from 1 to 4, so inserting or moving a row changes the ids after it.
 */
const skills: SkillRecord[] = [
  ['follow-risk', '跟进风险预警', '找出超过 7 天没有跟进的高意向客户'],
  ['intent-analysis', '客户意向分析', '按意向等级、到访次数和成交阶段统计客户'],
  ['sales-review', '销售表现复盘', '汇总接待量、复访率和话术得分，指出短板'],
  ['report-writer', '报告撰写', '把分析结果整理成可下载的报告文件'],
].map(([name, alias, description], at) => ({ id: at + 1, name, alias, description, ownerType: 'SYSTEM' }))

/**
 * The listing compares with public only. Private templates reach their author alone, and specified
 * ones also reach the projects in their ranges.
 */
const visibility = { private: 0, public: 1, specified: 2 }

const templates = keep('workspace templates', (): TemplateRecord[] => {
  // The author of the last sample must exist among the sample people, or reading the id below
  // throws.
  const author = people.byPhone('13800000002')!
  // The extra fields are spread last so that they can replace the defaults, as the fourth sample
  // does with sourceType.
  const sample = (title: string, prompt: string, more = {}) => ({
    id: nextId('prompt'),
    title,
    prompt,
    sourceType: 1,
    visibility: visibility.public,
    ...more,
  })
  return [
    sample('今日跟进清单', '列出今天需要优先跟进的高意向客户，说明每位客户的关注点和建议的沟通方式。'),
    sample('销售周报', '总结近期的销售表现，包括接待量、复访率和话术得分，并生成周报。'),
    sample('客户意向盘点', '按意向等级统计我的客户，并导出一份客户情况报告。'),
    sample('晨会复盘提纲', '复盘团队的接待表现，列出三个做得好的地方和两个需要改进的地方。', {
      sourceType: 0,
      userId: author.id,
      userName: author.name,
    }),
  ]
})

/**
 * A template must match the source type and the keyword, which is sought in title, prompt and
 * author together, ignoring case; an empty keyword matches everything. The organisation list drops
 * tenants in which the user has a role in no project.
 */
export default defineService({
  'GET /wc-skill/skills': () => skills,
  'GET /vorclaw/app/v2/my-skills/default-template': ({ user }) => ({ templateId: `template_${user.id}` }),

  'POST /template-center/app/templates/page-with-order': ({ body, user, session }) => ({
    content: templates
      .filter(
        one =>
          one.sourceType === body.sourceType &&
          `${one.title}${one.prompt}${one.userName ?? ''}`
            .toLowerCase()
            .includes((body.keyword ?? '').toLowerCase()),
      )
      .filter(
        one =>
          one.userId === user.id ||
          one.visibility === visibility.public ||
          one.ranges?.some(({ estateId }) => estateId === session.estateId),
      ),
  }),
  'POST /template-center/templates/community': ({ body, user }) => {
    const { title, prompt, relations } = body
    if (!title || !prompt) refuse('400', '模板名称和内容不能为空')
    // Put at the front so that the newest comes first, as the listing keeps the stored order. The
    // relations become the ranges that the listing compares with the session's project.
    templates.unshift({
      id: nextId('prompt'),
      title,
      prompt,
      visibility: body.visibility,
      ranges: relations,
      sourceType: 0,
      userId: user.id,
      userName: user.name,
    })
  },
  'GET /vorclaw/app/reports/get-managed-orgs': ({ world, user }) =>
    world.tenants
      .map(tenant => ({
        tenantId: tenant.id,
        tenantName: tenant.showName,
        estates: world
          .estatesOf(tenant.id)
          .filter(({ id }) => id in user.roles)
          .map(estate => ({ estateId: estate.id, estateName: estate.showName })),
      }))
      .filter(({ estates }) => estates.length),
})
