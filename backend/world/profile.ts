import type { chance } from './random'

/** What the services know of a customer, by the code of the field. */
export interface ProfileField {
  fieldId: string
  code: string
  name: string
  className: string
  values: string[]
  /** Several values may hold at once. */
  many?: boolean
  /** How forms take it where it has no values to choose from: 3 text, 4 and 7 numbers, 5 day, 6 range. */
  format?: number
  /** How many of the last values only the customers of `oddCustomers.ts` have. */
  rare?: number
}

const field = (
  fieldId: string,
  code: string,
  name: string,
  className: string,
  values: string,
  many = false,
): ProfileField => ({
  fieldId,
  code,
  name,
  className,
  values: values.split('|'),
  many,
})

const typed = (fieldId: string, code: string, name: string, className: string, format: number) => ({
  ...field(fieldId, code, name, className, ''),
  values: [],
  format,
})

/** Values that were added later: what the random customers draw stays the same. */
const withRare = (known: ProfileField, values: string): ProfileField => {
  const added = values.split('|')
  return { ...known, values: [...known.values, ...added], rare: added.length }
}
const onlyRare = (
  fieldId: string,
  code: string,
  name: string,
  className: string,
  values: string,
  many = false,
) => withRare({ fieldId, code, name, className, values: [], many }, values)

/** Leaves of a tree that share a name are kept with their branch, as "线下/其他". */
export const leafName = (value: string) => value.split('/').at(-1)!

/** New houses. */
const houseFields: ProfileField[] = [
  field('301', 'purpose', '置业目的', '购房需求', '首次置业|改善置换|子女上学|父母养老|资产配置'),
  field('302', 'house_type', '意向户型', '购房需求', '两房|三房|四房|叠墅'),
  field('303', 'area', '意向面积', '购房需求', '89㎡|105㎡|118㎡|139㎡|168㎡'),
  field(
    '304',
    'budget',
    '购房预算',
    '购房需求',
    '200-260万|260-320万|320-360万|360-450万|450-600万|600万以上',
  ),
  field('305', 'payment', '付款方式', '购房需求', '商业贷款|组合贷款|公积金贷款|分期|一次性'),
  field(
    '306',
    'focus',
    '关注点',
    '关注与抗性',
    '学区|地铁口|三房|采光|得房率|物业|交付时间|车位|楼间距|商业配套|绿化|精装标准',
    true,
  ),
  field(
    '307',
    'resistance',
    '抗性点',
    '关注与抗性',
    '总价偏高|离单位远|楼层偏低|临街噪音|交付较晚|首付压力|等老房卖出',
    true,
  ),
  field('308', 'competitor', '对比竞品', '关注与抗性', '湖畔云庐|滨江天境|金沙学府|暂无'),
  field('309', 'family', '家庭结构', '客户背景', '单身|二人世界|三口之家|四口之家|三代同堂'),
  field('310', 'age', '年龄段', '客户背景', '26-30岁|31-35岁|36-40岁|41-50岁|51岁以上'),
  withRare(
    field('311', 'live_area', '居住区域', '客户背景', '西湖区|拱墅区|滨江区|余杭区|上城区|萧山区'),
    '主城区/其他|近郊/其他',
  ),
  field('312', 'work_area', '工作区域', '客户背景', '未来科技城|滨江高新|钱江新城|文三路|城西'),
  withRare(
    field('313', 'know_way', '认知途径', '客户背景', '自然到访|朋友介绍|渠道带看|抖音|小红书|老业主推荐'),
    '线上/其他|线下/其他',
  ),
  typed('314', 'members', '常住人口', '客户背景', 4),
  typed('315', 'company', '工作单位', '客户背景', 3),
  typed('316', 'price_range', '心理总价(万)', '购房需求', 6),
  typed('317', 'down_payment', '首付预算(万)', '购房需求', 7),
  typed('318', 'move_in', '期望入住', '购房需求', 5),
  onlyRare('319', 'origin', '户籍类型', '客户背景', '杭州户籍|浙江省内|其他-外地'),
  onlyRare('320', 'amenities', '看重配套', '关注与抗性', '物业|学区|医院,药店|菜场,超市|公园', true),
  typed('321', 'note', '备注', '客户背景', 3),
  typed('322', 'price_note', '备注：', '购房需求', 3),
  typed('323', 'birthday', '生日', '客户背景', 5),
]

/** The second edition's business. */
const beautyFields: ProfileField[] = [
  field('401', 'purpose', '到诊目的', '项目需求', '初次咨询|复诊|术后护理|项目升级'),
  field('402', 'house_type', '意向项目', '项目需求', '光子嫩肤|水光补水|热玛吉|皮肤管理|祛斑'),
  field('404', 'budget', '项目预算', '项目需求', '3000元以内|3000-8000元|8000-2万元|2万元以上'),
  field('406', 'focus', '关注点', '关注与抗性', '安全性|恢复期|医生资质|效果维持|疼痛感|价格|隐私', true),
  field('407', 'resistance', '抗性点', '关注与抗性', '担心副作用|价格偏高|恢复期太长|家人不支持', true),
  field('408', 'competitor', '对比机构', '关注与抗性', '禾颜门诊|悦己医疗|暂无'),
  field('410', 'age', '年龄段', '客户背景', '18-25岁|26-30岁|31-35岁|36-45岁|46岁以上'),
  field('411', 'live_area', '居住区域', '客户背景', '滨江区|西湖区|上城区|萧山区'),
  field('413', 'know_way', '认知途径', '客户背景', '小红书|朋友介绍|大众点评|抖音|自然到访'),
]

/** A project's profiles, forms, filters and customer cards all follow this table. */
export const profileFields = (estateId: string) => (estateId.startsWith('12') ? beautyFields : houseFields)

/** Each field draws from `luck`, so a new one changes whatever a sample customer draws afterwards. */
export function makeProfile(luck: ReturnType<typeof chance>, estateId: string, known: number) {
  const profile: Record<string, string> = {}
  for (const { code, values, many, rare = 0 } of profileFields(estateId)) {
    const usual = values.slice(0, values.length - rare)
    if (!usual.length || !luck.is(known)) continue
    profile[code] = many ? luck.some(usual, luck.between(1, 3)).join('、') : luck.pick(usual)
  }
  return profile
}

/** What the AI expects a customer to be. */
export const predictions = [
  { categoryId: '901', categoryName: '改善置换型' },
  { categoryId: '902', categoryName: '刚需首置型' },
  { categoryId: '903', categoryName: '学区优先型' },
  { categoryId: '904', categoryName: '养老陪伴型' },
  { categoryId: '905', categoryName: '投资观望型' },
]
