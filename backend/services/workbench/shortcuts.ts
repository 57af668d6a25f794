/*
 * Offers each person the shortcuts that suit their role and project, and lets them pin one. Both
 * listing routes go through the same filter over a fixed catalogue, then turn every remaining
 * entry into the record the client gets, marked as pinned or not. Pins are matched by their
 * finished path, so listing and pinning must build it the same way. The pin list is shared state:
 * the pinning route changes it in place and the next listing reads it.
 */
import type { Entrance } from '../../../src/components/workbench/entrance/common'
import type { ProjectShortcut, ShortcutCategory } from '../../../src/services/top-trance'
import { type Call, defineService, refuse } from '#backend/server/service'
import { pinsOf } from './pins'

/**
 * One catalogue entry before it is fitted to a request. The flags and the project list decide who
 * is offered it and aren't copied into the answer.
 */
interface Sketch {
  id: string
  name: string
  /**
   * May start with "web:" or "ask:", which pathOf turns into a full address; other paths go out
   * unchanged.
   */
  path: string
  /**
   * Only the middle of a picture's name: "clue" becomes /oss/vazaviv/vorane/entrance-clue.png.
   */
  icon: string
  remark?: string
  /**
   * Also part of a picture's name: "ai" leads to label-ai.png. Without it the list of labels is
   * empty.
   */
  label?: string
  /** Only the project's managers see the shortcut. */
  forManagers?: boolean
  /** For consultants and their managers. */
  forSales?: boolean
  /** The projects with something in it; without it all of them. */
  projects?: string[]
  /** Stands among the recommended ones. */
  featured?: boolean
}

const sketch = (
  id: string,
  name: string,
  path: string,
  icon: string,
  more: Partial<Sketch> = {},
): Sketch => ({
  id,
  name,
  path,
  icon,
  ...more,
})

/**
 * Order matters here: categories and their shortcuts are listed as they stand. Ids have to be
 * unique across all categories, since pinning and the recommended group look shortcuts up by id
 * alone.
 */
const catalogue: [id: string, name: string, ...shortcuts: Sketch[]][] = [
  [
    '11',
    '接待客户',
    sketch('801', '开始接待', '/qvapp-aicard/receive/index', 'reception', {
      remark: '客户到访时开始录音和实时提醒',
      forSales: true,
      featured: true,
    }),
    sketch('802', '新建客户', '/qvapp-customer/customer/create', 'user-plus', { remark: '登记一位新客户' }),
    sketch('803', '线索', '/qvapp-customer/clue/index', 'clue', {
      remark: '还没有到访的意向客户',
      forSales: true,
    }),
    sketch('804', '跟进任务', '/qvapp-follow/task/index', 'task', {
      remark: '今天要联系的客户',
      forSales: true,
      featured: true,
    }),
  ],
  [
    '12',
    '录音复盘',
    sketch('811', '录音中心', '/qvapp-aicard/recordingCenter/index', 'recording', {
      remark: '工牌和手机的全部录音',
      forSales: true,
      featured: true,
    }),
    sketch('812', '盘客', '/qvapp-beta/customerTrim/index', 'review', {
      remark: '接待后梳理客户需求',
      forSales: true,
    }),
    sketch('813', '接待日报', '/qvapp-aicard/dailyReport/index?reportId=latest', 'report', {
      remark: '每天的来访与录音情况',
      forManagers: true,
    }),
  ],
  [
    '13',
    '学习提升',
    sketch('821', '销讲中心', '/qvapp-aicard/marketing/list', 'talk', {
      remark: '项目的标准说辞',
      projects: ['1101'],
    }),
    sketch('822', '金句广场', '/qvapp-aicard/goldenScript/manager-golden-script', 'golden', {
      projects: ['1101'],
    }),
    sketch('823', '范文', '/qvapp-aicard/essay/essayList', 'essay', { projects: ['1101'] }),
    sketch('824', 'AI陪练', '/pages/ai-coach/index', 'coach', {
      remark: '和模拟客户练习',
      projects: ['1101', '1102', '1103'],
      label: 'ai',
      featured: true,
    }),
  ],
  [
    '14',
    '智能助手',
    sketch('831', 'AI助手', '/qvapp-resources/ai/agent', 'agent', {
      remark: '问项目资料和客户情况',
      label: 'ai',
    }),
    sketch('832', '智能工作台', '/qvapp-vor-claw/index/index', 'workspace', { label: 'new' }),
    sketch('833', 'AI报告', '/qvapp-report/report/index', 'report', { label: 'ai' }),
    sketch('834', '富媒体跟进', '/qvapp-super-info/super-info/index', 'message'),
    sketch('839', '小红书笔记', '/qvapp-xhs/general/index', 'essay', {
      remark: 'AI 帮你写种草笔记',
      projects: ['1101', '1102', '1103'],
    }),
  ],
  [
    '15',
    '项目管理',
    sketch('841', '数据看板', '/qvapp-quantum/index', 'board', { forManagers: true, featured: true }),
    sketch('842', '员工', '/qvapp-sales-center/pages/staff/index', 'staff', { forManagers: true }),
    sketch('843', '总结模板', '/pages/template/index?isCenter=1', 'template', { forManagers: true }),
    sketch('844', '项目资料', '/qvapp-resources/resources/projectLib', 'library', {
      remark: '户型、价格与政策文件',
    }),
    sketch('845', '项目官网', 'web:project', 'website', { remark: '发给客户看的项目介绍' }),
    sketch('846', '线上展厅', 'ask:showroom', 'website', { remark: '在线看沙盘和样板间' }),
  ],
]

/** "web:" is a page of the web site; where an "ask:" page lies, the app has to ask first. */
const pathOf = ({ path }: Sketch, origin: string) =>
  path
    .replace(/^web:/, `${origin}/web/`)
    .replace(/^ask:/, `${origin}/saas/app/entrance/address?isRequest=1&page=`)

/**
 * Builds the client's record from an entry, with the pin state of the person who calls.
 */
function shortcut(
  call: Call,
  { id, name, icon, remark, label, ...more }: Sketch,
): ProjectShortcut & Entrance {
  const path = pathOf({ id, name, icon, ...more }, call.origin)
  // A hidden pin counts as not pinned, so topUp is false and topUpId stays undefined for it.
  const pin = pinsOf(call).find(pin => pin.path === path && !pin.ifHidden)
  return {
    id,
    name,
    path,
    type: 'PAGE',
    icon: { url: `/oss/vazaviv/vorane/entrance-${icon}.png` },
    remark,
    label: label ? [`/oss/vazaviv/vorane/label-${label}.png`] : [],
    topUp: !!pin,
    topUpId: pin?.id,
  }
}

/** Nobody is offered an application that has nothing to show to them. */
function offered(call: Call): ShortcutCategory[] {
  const { user, world, params } = call
  const manages = world.people.manages(user, params.projectId)
  // Managers pass the sales check too. Someone who is neither manager nor consultant of the
  // project sees just the entries without a role flag.
  const sells = manages || user.roles[params.projectId] === 'consultant'
  // All three conditions must hold. A consultant in project 1102 gets 824, which lists that
  // project, but neither 821, which is for 1101, nor 813, which is for managers.
  const isOffered = (one: Sketch) =>
    (manages || !one.forManagers) &&
    (sells || !one.forSales) &&
    (one.projects?.includes(params.projectId) ?? true)
  // Categories left empty are dropped. Category 12 has only entries for sales or managers, so it
  // disappears for everybody else.
  return catalogue
    .map(([categoryId, categoryName, ...list]) => ({
      categoryId,
      categoryName,
      shortcuts: list.filter(isOffered).map(one => shortcut(call, one)),
    }))
    .filter(({ shortcuts }) => shortcuts.length)
}

/**
 * The client's records don't carry the featured flag, so the recommended group finds its members
 * by these ids: 801, 804, 811, 824 and 841.
 */
const featuredIds = new Set(
  catalogue.flatMap(([, , ...list]) => list.filter(one => one.featured).map(one => one.id)),
)

/**
 * The address route answers for the "ask:" paths: page=showroom gives /web/showroom under the
 * origin, and no page gives /web/project. Encoding keeps the page name a single path segment.
 */
export default defineService({
  'GET /saas/app/entrance/address': ({ query, origin }) =>
    `${origin}/web/${encodeURIComponent(query.page || 'project')}`,
  'GET /saas/app-shortcut/:projectId/group-by-category': offered,
  'GET /saas/app-shortcut/:projectId/group-by-source': call => {
    // Starting from what is offered keeps the role and project rules in force: a consultant in
    // 1101 gets four of the five featured shortcuts, without 841.
    const all = offered(call).flatMap(({ shortcuts }) => shortcuts ?? [])
    return [
      { sourceId: 'PLATFORM', sourceName: '推荐', shortcuts: all.filter(({ id }) => featuredIds.has(id)) },
      {
        sourceId: 'PROJECT',
        sourceName: '本项目',
        shortcuts: all.filter(({ id }) => ['844', '845', '846'].includes(id)),
      },
    ]
  },
  'POST /saas/app-shortcut/:projectId/to-top-up': call => {
    // The id may arrive as a number, while the catalogue holds strings.
    const found = catalogue
      .flatMap(([, , ...list]) => list)
      .find(({ id }) => id === String(call.body.shortcutId))
    if (!found) refuse('400', '该应用已下架')
    const path = pathOf(found, call.origin)
    const pins = pinsOf(call)
    const known = pins.find(pin => pin.path === path)
    // A pin that was hidden is shown again instead of being added twice; one already visible stays
    // as it is. A new pin derives its id from the shortcut, so 801 becomes 7801.
    if (known) known.ifHidden = false
    else
      pins.push({
        id: `7${found.id}`,
        name: found.name,
        path,
        type: 'PAGE',
        source: 'PAGE',
        preset: 2,
        icon: `/oss/vazaviv/vorane/entrance-${found.icon}.png`,
        ifHidden: false,
      })
  },
})
