/*
 * Lists the templates by which recordings, customers, follow-ups, meetings and staff are summed
 * up. Each entry is put together from shared pieces for its origin and its kind, followed by its
 * own fields. `summaries` looks a template up by id and uses its `part` to choose the text, so
 * templates with the same part give the same text for the same record.
 */
import type { SummaryTemplate } from '../../src/api/template-api'
import { dayAt } from './time'

/**
 * The last two digits of an id must be unique across the list: `summaries` builds a summary's id
 * from the record and these digits, so 410001 and a 410101 would overwrite each other's summary of
 * one recording.
 */
export interface Template extends SummaryTemplate {
  /**
   * One of the values in `templateKinds`.
   */
  level1Type: string
  /**
   * Tells templates apart within one `level1Type`, such as those for live receptions from those
   * for finished recordings.
   */
  level2Type: string
  /** Which part of a talk's written summaries it gives. */
  part: 'reception' | 'needs' | 'plan' | 'price' | 'review' | 'follow'
  /** Runs by itself once a recording is transcribed. */
  isDefault?: boolean
  /** A new template that has only been checked so far; recordings can't use it yet. */
  isUnpublished?: boolean
}

/**
 * Every `level1Type` used below has its entry here.
 */
export const templateKinds = [
  { name: '接待', value: 'note' },
  { name: '客户', value: 'customer' },
  { name: '跟进', value: 'follow' },
  { name: '会议', value: 'meeting' },
  { name: '员工', value: 'staff' },
]

/**
 * The pieces from here on are spread into the entries, and a later field wins. `dayAt` runs once
 * on loading, so the publishing time stays thirty days before that day.
 */
const general = { isCustom: 0, userName: '系统', lastPublishTime: dayAt(-30, '10:00') }
/**
 * Takes the place of `general` in an entry; none spreads both.
 */
const custom = { isCustom: 1, userName: '沈岚', updaterName: '沈岚', lastPublishTime: dayAt(-6, '16:40') }
const note = { level1Type: 'note', level2Type: 'note-summary' }
/**
 * Shares its first level with `note`, so a filter on `level1Type` alone returns both.
 */
const live = { level1Type: 'note', level2Type: 'real-file-summary', dataSource: 'logic' }
/**
 * For a customer, the part "plan" gives open objections and next steps, and other parts give the
 * general overview. The intent rating replaces `level2Type`, which works only because its own
 * field follows the spread.
 */
const customer = { level1Type: 'customer', level2Type: 'customer-overview' }
/**
 * Unlike `note` and `customer`, it also sets a `dataSource`, as `live` does with another value.
 */
const follow = { level1Type: 'follow', level2Type: 'follow-summary', dataSource: 'follow' }

/** Their ids begin with 41. */
export const templates: Template[] = [
  {
    ...general,
    ...note,
    id: '410001',
    templateName: '接待总结',
    part: 'reception',
    isDefault: true,
    content: '客户是谁、谈到哪一步、下一次见面前要知道什么',
  },
  {
    ...general,
    ...note,
    id: '410002',
    templateName: '需求与异议',
    part: 'needs',
    isDefault: true,
    content: '核心需求、顾虑以及顾问的回应是否有效',
  },
  {
    ...general,
    ...note,
    id: '410003',
    templateName: '跟进计划',
    part: 'plan',
    content: '按时间列出答应过客户的事',
  },
  {
    ...custom,
    ...note,
    id: '410004',
    isPreset: 1,
    templateName: '价格与付款',
    part: 'price',
    content: '报价、首付、贷款和优惠的来龙去脉',
  },
  {
    ...custom,
    ...note,
    id: '410005',
    templateName: '接待点评',
    part: 'review',
    content: '从销售经理的角度看这次接待',
  },
  {
    ...general,
    ...live,
    id: '410011',
    templateName: '实时接待总结',
    part: 'reception',
    content: '接待进行中，每分钟更新客户情况',
  },
  {
    ...custom,
    ...live,
    id: '410012',
    isPreset: 1,
    templateName: '实时需求记录',
    part: 'needs',
    content: '接待进行中，记录客户说出的需求和顾虑',
  },
  {
    ...general,
    ...customer,
    id: '410021',
    templateName: '客户综合概览',
    part: 'reception',
    isDefault: true,
    content: '结合全部到访和跟进，概括客户现状',
  },
  {
    ...general,
    ...customer,
    id: '410022',
    templateName: '成交机会分析',
    part: 'plan',
    content: '离成交还差什么，下一步做什么',
  },
  {
    ...general,
    ...follow,
    id: '410031',
    templateName: '跟进总结',
    part: 'follow',
    isDefault: true,
    content: '这次联系的结果、客户反馈和待办',
  },
  {
    ...general,
    ...follow,
    id: '410032',
    templateName: '下一步计划',
    part: 'plan',
    content: '跟进之后的安排',
  },
  {
    ...custom,
    ...note,
    id: '410006',
    templateName: '成交阻力分析',
    part: 'needs',
    content: '找出客户迟迟不定的原因',
  },
  {
    ...custom,
    ...note,
    id: '410007',
    templateName: '说辞改进建议',
    part: 'review',
    content: '哪些话说得好，哪些话可以换一种说法',
  },
  {
    ...custom,
    ...follow,
    id: '410033',
    templateName: '邀约复访要点',
    part: 'plan',
    content: '下次邀约的理由和时机',
  },
  {
    ...general,
    ...customer,
    id: '410023',
    level2Type: 'customer-intent',
    templateName: '客户意向评级',
    part: 'reception',
    content: '根据到访和跟进评出意向等级',
  },
  {
    ...general,
    id: '410041',
    level1Type: 'meeting',
    level2Type: 'meeting-summary',
    templateName: '会议纪要',
    part: 'reception',
    content: '议题、结论和每个人的待办',
  },
  {
    ...general,
    id: '410042',
    level1Type: 'staff',
    level2Type: 'staff-comprehensive-summary',
    templateName: '员工综合总结',
    part: 'review',
    content: '接待量、客户质量和需要辅导的地方',
  },
  {
    ...general,
    id: '410043',
    level1Type: 'staff',
    level2Type: 'staff-voice-summary',
    templateName: '盘销总结',
    part: 'reception',
    content: '盘销中谈到的客户和约定的动作',
  },
]
