/*
 * Serves the predicted customer category: whether a prediction can be made, the latest one with
 * its reason, a manual correction of it, and the portrait grouped from the filled profile fields.
 * The category itself lives on the customer, while the reason for a correction sits in a separate
 * map and is joined on when the prediction is read. The reason text and the portrait draw on the
 * same list of non-blank fields.
 */
import type { PredictCategoryRecord } from '@/qvapp-customer/predict/api'
import { keep } from '#backend/server/kept'
import { defineService, refuse } from '#backend/server/service'
import type { Customer } from '#backend/world/customers'
import { predictions, profileFields } from '#backend/world/profile'
import { requireCustomer } from './customers'

/**
 * Paired by position with the five texts of each category below, so a new or moved title needs the
 * same change in every list.
 */
const titles = ['客群特征描述', '重要关注点', '接访策略建议', '必讲话术推荐', '销讲金句推荐']
const details: Record<string, string[]> = {
  901: [
    '已有住房，因家庭人口增加或居住品质不足而置换，决策多由夫妻共同完成。',
    '得房率、物业服务、老房出售的周期。',
    '先了解现住房的不便之处，再带看样板间逐一对照；主动说明置换的付款节奏。',
    '这个户型三开间朝南，老人房紧挨卫生间，起夜也方便。',
    '换房换的不只是面积，是一家人往后十年的日子。',
  ],
  902: [
    '首次购房，预算有限，首付常有父母支持，会同时比较多个楼盘。',
    '总价、月供压力、地铁通勤。',
    '尽早算清首付和月供，主推总价可控的户型，邀请父母一同复访。',
    '小区到地铁口步行几分钟，早高峰也不用换乘。',
    '先安下家，再慢慢把日子过大。',
  ],
  903: [
    '家有学龄前后的孩子，购房时间取决于入学时间。',
    '周边学校、交付时间、上下学安全。',
    '如实介绍教育配套，不作入学承诺；结合孩子年龄说明交付节点。',
    '入学政策以教育局公布为准，我把往年的公告发给您参考。',
    '离学校近一点，孩子每天就能多睡一会儿。',
  ],
  904: [
    '为父母或自己养老置业，看重安静与便利，子女参与决策。',
    '医疗配套、楼层与电梯、园区步道。',
    '放慢讲解节奏，实地走一遍归家动线，约子女一起到场。',
    '卫生间做了防滑处理，也预留了扶手的位置。',
    '一碗汤的距离，是给父母最好的陪伴。',
  ],
  905: [
    '名下已有房产，不急于成交，对价格和政策变化敏感。',
    '板块规划、租金水平、持有成本。',
    '用公开数据说明板块现状，不承诺收益；保持低频而有信息量的跟进。',
    '这是周边小区近半年的租金和成交记录，您可以对照着看。',
    '看得懂的地段，才拿得住。',
  ],
}

/**
 * Keyed by vorId. The category is stored beside the reason so that a reader can tell whether the
 * correction still fits the customer's present prediction.
 */
const corrections = keep(
  'prediction corrections',
  () => new Map<string, { categoryId: string; reason: string }>(),
)
const consents = keep('consent log', (): object[] => [])

/**
 * Blank fields drop out here, so neither the reason nor the portrait cites an empty value.
 */
const knownFields = (customer: Customer) =>
  profileFields(customer.estateId).filter(({ code }) => customer.profile[code])

function reasonOf(customer: Customer) {
  const corrected = corrections.get(customer.vorId)
  // A correction counts only while its category is still the predicted one. If it was made for 902
  // and the customer is now 903, the reason is built from the profile instead.
  if (corrected && corrected.categoryId === customer.predict?.categoryId) return corrected.reason
  const facts = knownFields(customer)
    .slice(0, 4)
    .map(({ code, name }) => `${name}为${customer.profile[code]}`)
  // With no known fields there is nothing to cite, so the reason is empty.
  return facts.length ? `客户${facts.join('，')}，与${customer.predict?.categoryName}客群的特征最接近。` : ''
}

export default defineService({
  'POST /customer/predict/can-predict/:vorId': call => {
    const { phone, predict } = requireCustomer(call, call.params.vorId)
    // Digits only, and at least one: a number masked with asterisks fails, and so does an empty
    // one.
    const canPredict = /^\d+$/.test(phone)
    return {
      canPredict,
      hasHistoryPredict: Boolean(predict),
      reason: canPredict ? '' : '客户手机号不完整，无法预测',
    }
  },
  'GET /customer/predict/can-view': ({ session }) => !session.estateId.startsWith('12'),
  'POST /customer/predict/cus-category/latest-by-vor': (call): PredictCategoryRecord | null => {
    const customer = requireCustomer(call, call.body.vorId)
    // A missing prediction passes through as it is. The spread makes a copy, because
    // customer.predict is the very entry taken from predictions, which other customers may share.
    return customer.predict && { ...customer.predict, reason: reasonOf(customer) }
  },
  'POST /customer/predict/cus-category/add': call => {
    const customer = requireCustomer(call, call.body.vorId)
    const { categoryId, reason } = call.body
    customer.predict =
      predictions.find(one => one.categoryId === categoryId) ?? refuse('400', '客户类型不存在')
    // Reached only when the category exists, so no reason is stored for an unknown one.
    corrections.set(customer.vorId, { categoryId, reason })
    return true
  },
  'GET /customer/predict/category/detail': ({ query }) =>
    (details[query.categoryId] ?? []).map((contents, at) => ({ title: titles[at], contents })),
  'GET /customer/predict/look-tag/:vorId': call =>
    call.world.visits
      .ofCustomer(requireCustomer(call, call.params.vorId).vorId)
      .some(({ endTime }) => endTime),
  // The more often a customer has come, the surer the model is.
  'GET /customer/predict/portrait/:vorId': call => {
    const customer = requireCustomer(call, call.params.vorId)
    const groups: Record<string, object[]> = {}
    for (const { code, name, className, many } of knownFields(customer)) {
      // Two visits give 0.8 and three give 0.9; from the fourth on the cap of 0.95 holds. Fields
      // with many values carry no figure.
      const credence = many ? undefined : Math.min(0.95, 0.6 + 0.1 * customer.visitCount)
      groups[className] = [
        ...(groups[className] ?? []),
        { title: name, complianceValue: customer.profile[code], credence },
      ]
    }
    return groups
  },
  'GET /customer/estate/cfg/tag-agreement': () =>
    '本人承诺仅将客户画像用于本次客户服务，不以任何形式对外泄露。',
  'POST /customer/user-operation-log': ({ body, user }) => void consents.push({ ...body, userId: user.id }),
})
