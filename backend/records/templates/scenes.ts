/** The scenes that templates are written for, and the data that each offers to a prompt. */
import { classifyValidationScene, type SourceCatalogueGroup } from '../../../src/api/template-records'

const scene = (level1Type: string, sceneCode: string, sceneName: string, description: string) => ({
  level1Type,
  sceneCode,
  sceneName,
  description,
})

/**
 * The codes are more than labels: `resultOf` compares with `customer-intent`, and
 * `classifyValidationScene` derives the kind from the code, so a renamed code can change what a
 * template sees and returns.
 */
export const scenes = [
  scene('note', 'note-summary', '面谈总结', '录音转写完成后，对一次客户面谈生成总结。'),
  scene('note', 'real-file-summary', '实时总结', '接待进行中每分钟更新一次，可触发逼单提醒。'),
  scene('customer', 'customer-overview', '客户概览', '结合全部到访和跟进，概括一位客户的现状。'),
  scene('customer', 'customer-intent', '意向评级', '按你配置的等级和标准，为客户评出意向等级。'),
  scene('follow', 'follow-summary', '跟进总结', '对一次电话或微信跟进生成总结。'),
  scene('meeting', 'meeting-summary', '会议总结', '对录音中心的会议录音生成纪要。'),
  scene('staff', 'staff-comprehensive-summary', '员工总结', '汇总一位员工的接待和客户情况。'),
  scene('staff', 'staff-voice-summary', '盘销总结', '对经理与员工的盘销录音生成总结。'),
]
export const findScene = (code: unknown) => scenes.find(({ sceneCode }) => sceneCode === code)

/**
 * `more` is spread last, so a source can replace the default category, as the template and
 * knowledge sources do.
 */
const source = (sourceCode: string, sourceName: string, more: object = {}) => ({
  sourceCode,
  sourceName,
  sourceCategory: 'business',
  ...more,
})
/**
 * A required source is also preselected, so it is part of the presets from the start.
 */
const required = { presetSelected: true, isRequired: 1 }
const transcript = source('transcript', '录音原文', { ...required, sourceSubTitle: '区分说话人的完整转写' })
const followRecords = source('followup-records', '跟进记录', {
  presetSelected: true,
  sourceSubTitle: '电话和微信跟进',
})
const portrait = source('customer-portrait', '客户画像', { sourceSubTitle: '预算、户型、关注点' })

/**
 * Keyed by the kinds that `classifyValidationScene` returns; each kind needs an entry, or its
 * business group would have no children. Follow-up records are preselected for customers and
 * staff, but merely offered for notes.
 */
const businessSources = {
  note: [transcript, portrait, { ...followRecords, presetSelected: false }],
  customer: [source('visit-records', '到访记录', required), followRecords, portrait],
  follow: [source('contact-content', '沟通内容', required), portrait],
  meeting: [transcript],
  staff: [source('staff-receptions', '接待记录', required), followRecords],
}

/**
 * Group and single child share one code and name, so a knowledge base can be picked like any other
 * source.
 */
const knowledge = (code: string, name: string) => ({
  sourceGroupCode: code,
  sourceGroupName: name,
  children: [source(code, name, { sourceCategory: 'knowledge' })],
})
const result = { sourceCategory: 'template' }

/**
 * The groups are built anew on each call, but the business sources inside them are shared
 * constants, so a caller must copy them before changing anything.
 */
export const catalogueOf = (sceneCode: string): SourceCatalogueGroup[] => [
  {
    sourceGroupCode: 'business',
    sourceGroupName: '业务数据',
    children: businessSources[classifyValidationScene(sceneCode)],
  },
  {
    sourceGroupCode: 'custom-template-result',
    sourceGroupName: '模板结果',
    children: [
      source('reception-summary-result', '接待总结', result),
      source('needs-summary-result', '需求与异议', result),
      source('custom-template-result', '自定义模板结果', result),
    ],
  },
  knowledge('knowledge-base', '项目知识库'),
  knowledge('personal-knowledge-base', '个人知识库'),
]

/**
 * Flattens the catalogue to its preselected sources, each carrying the code and name of its group.
 * For the `note` kind only the transcript remains; for `customer`, the visit and follow-up
 * records. Template results and knowledge bases do not appear, since none of them sets
 * `presetSelected`.
 */
export const presetsOf = (sceneCode: string) =>
  catalogueOf(sceneCode).flatMap(({ children, ...group }) =>
    children!
      .filter(({ presetSelected }) => presetSelected)
      .map(child => ({ ...group, ...child, name: child.sourceName })),
  )
