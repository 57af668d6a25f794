/*
 * Lists visits to the marketing pages: the channel agent's customers, team and recruiting, and the
 * consultant's card, articles, posters and sand tables. Most expected titles and names are read
 * from the sample data at import, so they follow when that data changes. These lookups build on
 * each other, which fixes their order, and one that finds nothing stops the module from loading.
 */
import { moduleAccounts, type Tour } from '../tour'
import { contents } from '../world/sales/contents'
import { agents } from '../world/sales/agents'
import { people } from '../world/people'

const agent = 'qvapp-marketing/marketingPages'
const pages = 'qvapp-vrz/qvappPage/pages'
/**
 * Account for the channel pages; the statistics are also opened as director, because that role
 * must see the whole department.
 */
const as = moduleAccounts.channelAgent
const { consultant, manager } = moduleAccounts
/** Director of the channel staff in 云栖雅苑. */
const director = '13800000019'

/**
 * One reported customer, used by the detail, follow-up and success pages; the detail page must
 * name 郭婕.
 */
const repId = '4402000004'
/**
 * Returns the first content of that type in estate 1102. The `!` hides a missing type from the
 * compiler only.
 */
const contentOf = (cmeType: number) => contents.ofEstate('1102').find(content => content.cmeType === cmeType)!
/**
 * The names follow the order of the numbers: type 10 is the article, 40 the poster and 60 the sand
 * table. `map` also passes an index, which `contentOf` ignores.
 */
const [article, poster, sand] = [10, 40, 60].map(contentOf)
/**
 * Finds somebody who has viewed this very sand table, so that the analysis page has something to
 * show. `===` compares object identity, so the views must refer to the same content objects as
 * `contentOf` returns.
 */
const visitor = contents.views('1102').find(view => view.content === sand)!.clue
/**
 * First agent recruited by 9038 in this estate. The name is expected in the list of recruits and
 * in the customer list opened for 9038.
 */
const downline = agents.recruitedBy('1102', '9038')[0].name
/**
 * Built from the title of the chosen sand table, so it has to come after that lookup.
 */
const webUrl = `/web/sand-table/${sand.title}`

/**
 * The customer list is opened once per `queryType`: 0 is falsy and expects the record count, while
 * 1 and 2 expect the line naming the agent who follows up. The content detail visits come from the
 * article and the poster in the same way, so the article is sent with its own id and `pageType`
 * 10. The sand table is opened a second time with estate 1, which must show no data.
 */
export default {
  [`${agent}/customer/index`]: { as, shows: '外渠推荐客户' },
  [`${agent}/customerList/index`]: [0, 1, 2].map(queryType => ({
    as,
    query: { queryType },
    shows: queryType ? '跟进自渠：邵青' : '条记录',
  })),
  [`${agent}/customerSearch/index`]: { as, shows: '查找报备过的客户' },
  [`${agent}/customerDetails/index`]: [
    { as, query: { repId }, shows: '郭婕' },
    { as, query: { repId: '1' }, shows: '报备记录不存在' },
    { as, shows: '参数缺失' },
  ],
  [`${agent}/customerRecommend/index`]: { as, shows: '客户姓名' },
  [`${agent}/recommendSuccess/index`]: [
    { as, query: { repId, flag: true, reason: '请在 30 天内带客户到访' }, shows: '查看详情' },
    { as, query: { flag: false, reason: '该客户已被报备' }, shows: '推荐失败' },
  ],
  [`${agent}/chooseSale/index`]: {
    as,
    query: { estateName: '江湾壹号', saleId: '79033', saleName: '苏念' },
    shows: '程野',
  },
  [`${agent}/follow/index`]: { as, query: { repId }, shows: '去电' },
  [`${agent}/allocation/index`]: { as, shows: '请先选择要分配的客户' },
  [`${agent}/allocationBroker/index`]: { as, shows: '请先选择要分配的下线' },
  [`${agent}/myTeam/index`]: { as, shows: '罗一帆' },
  [`${agent}/myTeamSearch/index`]: { as, shows: '查找自渠人员和下线' },
  [`${agent}/unlinedBrokerList/index`]: { as, shows: downline },
  [`${agent}/unlinedCustomerList/index`]: {
    as,
    query: { subordinateAgentId: people.get('9038').moduleUserId },
    shows: downline,
  },
  [`${agent}/recruitUnlined/index`]: { as, shows: '生成海报' },
  [`${agent}/statistics/index`]: [
    { as, shows: '罗一帆' },
    { as: director, shows: '渠道拓展部' },
  ],
  [`${agent}/teamStatistics/index`]: { as: director, shows: '渠道拓展部' },

  [`${pages}/aiCard/preview`]: { as: consultant, shows: '园林与样板间' },
  [`${pages}/aiCard/edit`]: { as: consultant, shows: '园林与样板间' },
  [`${pages}/aiCard/addModule`]: { as: consultant, shows: '请从编辑名片页添加模块' },
  [`${pages}/aiCard/setCard`]: [
    { as: consultant, shows: article.title },
    { as: manager, query: { joinRole: 'manager' }, shows: sand.title },
  ],
  [`${pages}/aiCard/templateCard/templateCard`]: { as: consultant, shows: sand.title },
  [`${pages}/aiCard/chooseArticle/articleMaterial`]: {
    as: consultant,
    query: { articleNum: 1 },
    shows: '本月工程进度播报',
  },
  [`${pages}/aiCard/chooseArticle/articleDetail`]: { as: consultant, query: { webUrl: '/web/docs/help' } },
  [`${pages}/aiCard/chooseSand/sandMaterial`]: { as: consultant, shows: '118㎡样板间漫游' },
  [`${pages}/aiCard/chooseSand/sandDetail`]: { as: consultant, query: { webUrl } },
  [`${pages}/aiCard/choosePoster/choosePoster`]: {
    as: consultant,
    query: { num: 5 },
    shows: '推窗见园的四房生活',
  },
  [`${pages}/dayShare/index`]: { as: consultant, shows: poster.title },
  [`${pages}/dayShare/makePoster`]: { as: consultant, shows: '制作说明' },
  [`${pages}/registeredBroker/index`]: { as: consultant, shows: '更换图片' },
  [`${pages}/myBroker/index`]: { as: consultant, shows: '招募时间：' },
  [`${pages}/brokerVisitList/index`]: { as: consultant, shows: '经纪人：' },
  [`${pages}/microSand/index`]: { as: consultant, shows: sand.title },
  [`${pages}/microSand/detail/index`]: [
    { as: consultant, query: { cmeId: sand.id } },
    { as: consultant, query: { cmeId: sand.id, estateId: '1' }, shows: '暂无数据' },
  ],
  [`${pages}/sandTabAnalyse/index`]: { as: consultant, query: { userId: visitor.id }, shows: '楼栋分布' },
  [`${pages}/myContent/index`]: { as: consultant, shows: article.title },
  [`${pages}/myContent/detail`]: [article, poster].map(({ id, cmeType }) => ({
    as: consultant,
    query: { cmeId: id, pageType: cmeType },
    shows: '去推广',
  })),
  [`${pages}/followEdit/followEdit`]: { query: { oppId: '40100001', cusId: '50100001' }, shows: '意向级别' },
} satisfies Tour
